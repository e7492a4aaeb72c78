// The versions of what updates have brought, as the launcher reads them.

#pragma once

#include "object/class.h"

class VertionMain final : public Object {
public:
    void construct(); // Reads them anew.
    double main() const; // Of the stored main module; 0 without one.
    void forgetMain(); // So that the server sends it again.

    Ref<Map> Dic_Ver; // By name. Null when there are none that can be read.
};

template <>
Class& classOf<VertionMain>();
