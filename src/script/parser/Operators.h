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
// `type` may also be a script class, which its static object stands for.
bool isInstance(const Value& value, const Value& type);

struct Add {
    static double of(double a, double b) { return a + b; }
    static Value apply(const Value& a, const Value& b)
    {
        return a.isNumber() && b.isNumber() ? Value(a.number() + b.number()) : addOther(a, b);
    }
};

// What makes a number of two numbers, whatever it is given.
template <double (*make)(double, double)>
struct Arithmetic {
    static double of(double a, double b) { return make(a, b); }
    static Value apply(const Value& a, const Value& b) { return make(a.number(), b.number()); }
};

inline double difference(double a, double b) { return a - b; }
inline double product(double a, double b) { return a * b; }
inline double quotient(double a, double b) { return a / b; }
inline double bitsOfBoth(double a, double b) { return toInt32(a) & toInt32(b); }
inline double bitsOfEither(double a, double b) { return toInt32(a) | toInt32(b); }
inline double shiftedLeft(double a, double b)
{
    return static_cast<std::int32_t>(static_cast<std::uint32_t>(toInt32(a)) << (toInt32(b) & 31));
}
inline double shiftedRight(double a, double b) { return toInt32(a) >> (toInt32(b) & 31); }

using Subtract = Arithmetic<difference>;
using Multiply = Arithmetic<product>;
using Divide = Arithmetic<quotient>;
using Remainder = Arithmetic<remainder>;
using And = Arithmetic<bitsOfBoth>;
using Or = Arithmetic<bitsOfEither>;
using ShiftLeft = Arithmetic<shiftedLeft>;
using ShiftRight = Arithmetic<shiftedRight>;

struct Equal {
    static bool of(double a, double b) { return a == b; }
    static bool test(const Value& a, const Value& b)
    {
        return a.isNumber() && b.isNumber() ? a.number() == b.number() : a.looselyEquals(b);
    }
};

struct NotEqual {
    static bool of(double a, double b) { return a != b; }
    static bool test(const Value& a, const Value& b) { return !Equal::test(a, b); }
};

struct Less {
    static bool of(double a, double b) { return a < b; }
    static bool test(const Value& a, const Value& b)
    {
        return a.isNumber() && b.isNumber() ? a.number() < b.number() : isLessOther(a, b, false);
    }
};

struct LessOrEqual {
    static bool of(double a, double b) { return a <= b; }
    static bool test(const Value& a, const Value& b)
    {
        return a.isNumber() && b.isNumber() ? a.number() <= b.number() : isLessOther(a, b, true);
    }
};

struct Greater {
    static bool of(double a, double b) { return a > b; }
    static bool test(const Value& a, const Value& b) { return Less::test(b, a); }
};

struct GreaterOrEqual {
    static bool of(double a, double b) { return a >= b; }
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
