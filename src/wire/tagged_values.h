// How values look in payloads: each begins with a byte for its kind.

#pragma once

#include "object/value.h"

#include <array>
#include <functional>

// What is no number, text, Boolean, list, map or byte string becomes null. Throws for what can't be read back.
void appendTagged(std::string& bytes, const Value&);

class TaggedReader {
public:
    // An unknown tag reads as null after it was reported.
    explicit TaggedReader(std::string_view bytes, std::function<void(int tag)> onUnknownTag = {});

    bool isAtEnd() const { return m_rest.empty(); }
    Value next(); // Null at the end. Throws DamagedData.

private:
    Value number(int tag);
    Value text();
    Value bytes();
    Value list();
    Value map();
    int count();

    std::string_view m_rest;
    std::array<Text, 64> m_texts; // Some of the texts read last.
    std::function<void(int tag)> m_onUnknownTag;
    int m_unknownTags = 0;
    int m_depth = 0;
};
