// What the operators of scripts make of two values. Numbers take the short way.

#pragma once

#include "object/value.h"

#include <cmath>

namespace operators {

using Combine = Value (*)(const Value&, const Value&);

Value addOther(const Value&, const Value&);
inline double remainder(double a, double b)
{
    // Whole numbers go many times faster without fmod.
    if (a >= 0 && a < 0x1p31 && b >= 1 && b < 0x1p31)
        if (const auto wholeA = static_cast<std::int32_t>(a), wholeB = static_cast<std::int32_t>(b);
            wholeA == a && wholeB == b)
            return wholeA % wholeB;
    return std::fmod(a, b);
}
bool isLessOther(const Value&, const Value&, bool orEqual);
// Also of a script class, which its static object stands for.
bool isInstance(const Value& value, const Value& type);

struct Add {
    static Value apply(const Value& a, const Value& b)
    {
        return a.isNumber() && b.isNumber() ? Value(a.number() + b.number()) : addOther(a, b);
    }
};

struct Subtract {
    static Value apply(const Value& a, const Value& b) { return a.number() - b.number(); }
};

struct Multiply {
    static Value apply(const Value& a, const Value& b) { return a.number() * b.number(); }
};

struct Divide {
    static Value apply(const Value& a, const Value& b) { return a.number() / b.number(); }
};

struct Remainder {
    static Value apply(const Value& a, const Value& b) { return remainder(a.number(), b.number()); }
};

struct And {
    static Value apply(const Value& a, const Value& b) { return a.integer() & b.integer(); }
};

struct Or {
    static Value apply(const Value& a, const Value& b) { return a.integer() | b.integer(); }
};

struct ShiftLeft {
    static Value apply(const Value& a, const Value& b)
    {
        return static_cast<std::int32_t>(static_cast<std::uint32_t>(a.integer()) << (b.integer() & 31));
    }
};

struct ShiftRight {
    static Value apply(const Value& a, const Value& b) { return a.integer() >> (b.integer() & 31); }
};

struct Equal {
    static bool test(const Value& a, const Value& b)
    {
        return a.isNumber() && b.isNumber() ? a.number() == b.number() : a.looselyEquals(b);
    }
};

struct NotEqual {
    static bool test(const Value& a, const Value& b) { return !Equal::test(a, b); }
};

struct Less {
    static bool test(const Value& a, const Value& b)
    {
        return a.isNumber() && b.isNumber() ? a.number() < b.number() : isLessOther(a, b, false);
    }
};

struct LessOrEqual {
    static bool test(const Value& a, const Value& b)
    {
        return a.isNumber() && b.isNumber() ? a.number() <= b.number() : isLessOther(a, b, true);
    }
};

struct Greater {
    static bool test(const Value& a, const Value& b) { return Less::test(b, a); }
};

struct GreaterOrEqual {
    static bool test(const Value& a, const Value& b) { return LessOrEqual::test(b, a); }
};

struct Is {
    static bool test(const Value& a, const Value& b) { return isInstance(a, b); }
};

struct In {
    static bool test(const Value& a, const Value& b) { return b.has(a.toText()); }
};

struct As {
    static Value apply(const Value& a, const Value& b) { return isInstance(a, b) ? a : Value(nullptr); }
};

} // namespace operators
