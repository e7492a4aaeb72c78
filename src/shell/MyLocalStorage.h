// Local values that lie in the encrypted store on iOS, elsewhere with all others.

#pragma once

#include "object/class.h"

class MyLocalStorage final : public Object {
public:
    static Value getF(const Text& name);
    static void setF(const Text& name, const Value& value);
};

template <>
Class& classOf<MyLocalStorage>();
