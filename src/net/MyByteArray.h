// A payload: values one after the other, up to its end.

#pragma once

#include "object/bytes.h"

class MyByteArray final : public Bytes {
public:
    void construct(int command = -1) { CMD = command; }

    void writeF(const Value& value); // Replaces the content. A list becomes the sequence of its items.
    void readF(const Ref<Bytes>& payload); // Throws DamagedData.

    int CMD = -1; // The command, named in the log.
    Ref<List> Arr_val = list(); // What was read last.
};

template <>
Class& classOf<MyByteArray>();
