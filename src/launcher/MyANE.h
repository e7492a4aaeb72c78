// The way to the phone's own side of the program.

#pragma once

#include "object/class.h"

// `call("MyFun", operation, argument)`
class NativeContext final : public Object {
public:
    Value call(Arguments) const; // A text, or null where there is no answer.
};

class MyANE final : public Object {
public:
    void construct();
    ~MyANE() override;

    Ref<NativeContext> EC = make<NativeContext>();
    Function FunEvent; // Gets what the phone tells: a record with the texts `code` and `level`.
};

template <>
Class& classOf<NativeContext>();
template <>
Class& classOf<MyANE>();
