// Finds room for small rectangles in a large one: maximal free rectangles, the best fit of the shorter side, no
// turning.

#pragma once

#include "display/geometry.h"

#include <vector>

class RectanglePacker {
public:
    RectanglePacker(double width, double height) : m_free{ { 0, 0, width, height } } { }

    Rectangle insert(double width, double height); // The rectangle has no size when there is no room.

private:
    std::vector<Rectangle> m_free; // Free parts, which overlap.
};
