// A method with its arguments. Callbacks are plain functions everywhere; `create` only gives back the method.

#pragma once

#include "object/class.h"

class Handler final : public Object {
public:
    static Function create(
        const Value& caller, const Function& method, const Ref<List>& args = nullptr, bool once = true);

    void construct(const Value& caller, const Function& method, const Ref<List>& args = nullptr, bool once = false);
    Value run();
    Value runWith(const Value& value); // The value, or what a list holds, follows the arguments.

    Value caller;
    Function method;
    Ref<List> args;
    bool once = false; // Forgets everything after its call.
};

template <>
Class& classOf<Handler>();
