#include "shell/Tool_RectangleUtils.h"

REFLECT(Tool_RectangleUtils, Object, on居中对齐, isHit);

void Tool_RectangleUtils::on居中对齐(const Value& moved, const Rectangle& frame)
{
    moved.set("x", frame.x + (frame.width - moved["width"].number()) / 2);
    moved.set("y", frame.y + (frame.height - moved["height"].number()) / 2);
}

bool Tool_RectangleUtils::isHit(const Rectangle& a, const Rectangle& b)
{
    return a.right() >= b.x && a.x <= b.right() && a.bottom() >= b.y && a.y <= b.bottom();
}
