// The stack of running scripts' arguments and variables, so that a call allocates nothing. It never moves.

#pragma once

#include "object/value.h"

#include <new>

class ValueStack {
public:
    static Value* top() { return s_top; }
    static void push(Value value)
    {
        if (s_top == s_end)
            fail();
        new (s_top++) Value(std::move(value));
    }
    static void push(int count) // Pushes undefined values.
    {
        if (s_end - s_top < count)
            fail();
        for (; count > 0; --count)
            new (s_top++) Value();
    }

    // Takes off what was pushed since.
    class Scope {
    public:
        Scope() = default;
        Scope(const Scope&) = delete;
        Scope& operator=(const Scope&) = delete;
        ~Scope()
        {
            while (s_top != m_base)
                (--s_top)->~Value();
        }
        Value* base() const { return m_base; }
        int count() const { return static_cast<int>(s_top - m_base); }

    private:
        Value* const m_base = s_top;
    };

private:
    [[noreturn]] static void fail();

    static Value* s_top;
    static Value* const s_end;
};
