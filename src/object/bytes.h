// Raw bytes as a value.

#pragma once

#include "object/class.h"

class Bytes : public Object {
public:
    void construct() { }
    void construct(std::string bytes) { data = std::move(bytes); }
    Text text() const; // Read as UTF-8, without a byte-order mark.
    Text readUTFBytes(int count); // Reads from the position on.
    void writeUTFBytes(const Text&); // Writes at the position and moves it behind the text.
    int length() const { return static_cast<int>(data.size()); }

    std::string data;
    int position = 0; // The place of the next read or write.
};

template <>
Class& classOf<Bytes>();
