// The scene in which the engine's own sprites walk and fight. The game has none: a script that brings one puts it here,
// and what clips and their scripts ask of their world reaches it by name.

#pragma once

#include "object/class.h"

class QWorld final : public Object {
public:
    static Value& instance;
};

template <>
Class& classOf<QWorld>();
