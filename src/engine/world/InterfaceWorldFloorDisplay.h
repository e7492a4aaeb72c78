// What stands on the floor of a world, as those see it who show something beside it, such as a talk bubble.

#pragma once

#include "object/object.h"

class QWorld;

class InterfaceWorldFloorDisplay {
public:
    virtual ~InterfaceWorldFloorDisplay() = default;

    virtual double jumpY() const = 0; // How far it is off the floor; negative above it.
    virtual Ref<QWorld> world() const = 0; // Null outside.
    virtual int gameDirection() const = 0; // 1 when it looks to the right, -1 to the left.
};
