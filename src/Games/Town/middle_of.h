// Where the tutorial's pointer goes.

#pragma once

#include "display/display_object.h"

inline Point middleOf(const DisplayObject& object) // On the stage
{
    const Rectangle box = object.getBounds(nullptr);
    return { box.x + box.width / 2, box.y + box.height / 2 };
}
