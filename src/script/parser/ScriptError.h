// What a script catches, and what it knows as "Error".

#pragma once

#include "object/class.h"

class ScriptError final : public Object {
public:
    void construct(const Text& message = "") { this->message = message; }
    Text toText() const override { return "Error: " + message; }

    Text message;
};
