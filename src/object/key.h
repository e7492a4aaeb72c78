// Names of members. One address for each spelling, so that they compare as pointers.

#pragma once

#include "object/text.h"

class Key {
public:
    Key() = default; // No name, which reads as null.
    Key(std::string_view);
    Key(const char* text) : Key(std::string_view(text)) { }
    Key(const Text&);

    const Text& text() const { return *m_text; }
    std::string string() const { return m_text->string(); }
    const void* id() const { return m_text; }
    bool operator==(const Key& other) const { return m_text == other.m_text; }

    // Data and scripts see the text.
    Value toValue() const;
    static Key fromValue(const Value&);

private:
    static const Text none;

    const Text* m_text = &none;
};
