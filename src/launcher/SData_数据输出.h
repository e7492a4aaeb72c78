// Writes and reads values as the phone takes and gives them.

#pragma once

#include "object/class.h"

class SData_数据输出 final : public Object {
public:
    Text addObject(const Value&);
    Value toObject(const Text&) const; // Null where it is damaged. Texts stay as they were written.

    Text Str输出; // What was written last.
    bool KeyAlwaysString = false; // Keys that are numbers become texts.
};

template <>
Class& classOf<SData_数据输出>();
