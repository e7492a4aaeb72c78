// The place to which the tutorial's pointer goes.

#pragma once

#include "display/display_object.h"

inline Point middleOf(const DisplayObject& object) // The middle in the stage's coordinates.
{
    const Rectangle box = object.getBounds(nullptr);
    return { box.x + box.width / 2, box.y + box.height / 2 };
}
