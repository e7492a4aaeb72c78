// A value on its way out of an expression: in registers, where a Value would go through memory. Whoever gets one makes
// a Value of it, exactly once.

#pragma once

#include "object/value.h"

#include <cstring>
#include <new>

class [[nodiscard]] Passing {
public:
    Passing(Value&& value) : m_kind(static_cast<std::uint64_t>(value.kind()))
    {
        std::memcpy(&m_content, contentOf(value), sizeof m_content);
        new (&value) Value; // The value has nothing to release any more.
    }
    Passing(const Value& value) : Passing(Value(value)) { }
    Passing(double number) : m_kind(static_cast<std::uint64_t>(Value::Kind::Number))
    {
        std::memcpy(&m_content, &number, sizeof m_content);
    }
    operator Value() const
    {
        Value value;
        const auto kind = static_cast<Value::Kind>(m_kind);
        std::memcpy(static_cast<void*>(&value), &kind, sizeof kind);
        std::memcpy(contentOf(value), &m_content, sizeof m_content);
        return value;
    }

private:
    // A Value is its kind, and from the eighth byte on its content. Each part is copied as it was written: the
    // processor waits when more is read than that.
    static char* contentOf(Value& value) { return reinterpret_cast<char*>(&value) + 8; }
    static_assert(sizeof(Value) == 16 && sizeof(Value::Kind) == 1);

    std::uint64_t m_kind;
    std::uint64_t m_content;
};
