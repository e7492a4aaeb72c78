// A drawing in a clip.

#pragma once

#include "display/shape.h"
#include "engine/movie/IDisplay.h"

class QShap final : public Shape, public IDisplay {
public:
    // A list: { color, alpha } begins a fill, { commands, data } draws a path and "ef" ends the fill. Command 1 moves,
    // 2 draws a line, 3 and 6 draw curves with one and two control points, each with its coordinates from `data`.
    void drawCanvas(const Value& drawing);
};

template <>
Class& classOf<QShap>();
