// A value on its way out of an expression: in registers, where a Value would go through memory. Whoever gets one makes
// a Value of it, exactly once.

#pragma once

#include "object/value.h"

#include <cstring>
#include <new>

class [[nodiscard]] Passing {
public:
    Passing(Value&& value)
    {
        std::memcpy(m_words, &value, sizeof m_words);
        new (&value) Value; // It has nothing to release any more.
    }
    Passing(const Value& value) : Passing(Value(value)) { }
    Passing(double number) : Passing(Value(number)) { }
    operator Value() const
    {
        Value value;
        std::memcpy(static_cast<void*>(&value), m_words, sizeof m_words);
        return value;
    }

private:
    std::uint64_t m_words[2];
    static_assert(sizeof(Value) == sizeof m_words);
};
