// Raw bytes as a value.

#pragma once

#include "object/class.h"

class Bytes : public Object {
public:
    void construct(const Text& bytes = "") { data = bytes.view(); }
    int length() const { return static_cast<int>(data.size()); }

    std::string data;
};

template <>
Class& classOf<Bytes>();
