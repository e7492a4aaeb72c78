// The versions of what updates have brought, as the launcher reads them.

#pragma once

#include "object/class.h"

class VertionMain final : public Object {
public:
    void construct(); // Reads the versions anew.
    double main() const; // The stored main module's version; 0 without one.
    void forgetMain(); // Forgets the version, so that the server sends the module again.

    Ref<Map> Dic_Ver; // Versions by name. Null when none can be read.
};

template <>
Class& classOf<VertionMain>();
