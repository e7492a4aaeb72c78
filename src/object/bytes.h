// Raw bytes as a value.

#pragma once

#include "object/class.h"

class Bytes : public Object {
public:
    void construct() { }
    void construct(std::string bytes) { data = std::move(bytes); }
    Text text() const; // Read as UTF-8, without a byte-order mark.
    int length() const { return static_cast<int>(data.size()); }

    std::string data;
    int position = 0; // Of the next read.
};

template <>
Class& classOf<Bytes>();
