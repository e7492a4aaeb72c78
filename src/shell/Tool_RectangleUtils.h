// Rectangles: whatever has x, y, width and height, display objects included.

#pragma once

#include "display/geometry.h"

class Tool_RectangleUtils final : public Object {
public:
    static void on居中对齐(const Value& moved, const Rectangle& frame);
    static bool isHit(const Rectangle&, const Rectangle&); // True also when they only touch.
};

template <>
Class& classOf<Tool_RectangleUtils>();
