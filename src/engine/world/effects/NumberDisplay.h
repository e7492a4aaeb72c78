// A whole number, drawn with a library's pictures of digits.

#pragma once

#include "display/container.h"

class NumberDisplay final : public Sprite {
public:
    // The pictures are named by the prefix and a digit.
    void construct(const Value& libraryOrName, int number, const Text& prefix = "_");
    int number() const { return m_number; }
    void number(int);

private:
    Value m_library;
    Text m_prefix;
    int m_number = 0;
};

template <>
Class& classOf<NumberDisplay>();
