// What lies in what: upright rectangles and points, in one space, with y downwards.

#pragma once

#include "display/display_object.h"

class QHitCheck final : public Object {
public:
    // Points on an edge lie inside.
    static bool checkHitPoint(double x, double y, double w, double h, const Point& point);
    static bool checkHitPoint2(double x, double y, double x2, double y2, double cx, double cy);

    // Two rectangles by their corners, or by corner and size. Those that only touch do not hit.
    static bool checkIsHit(double x1, double y1, double x12, double y12, double x2, double y2, double x22, double y22);
    static bool checkIsHit2(double x1, double y1, double w1, double h1, double x2, double y2, double w2, double h2);
    static bool checkIsHitX(double x1, double x12, double x2, double x22);
    static Point crossPoint( // The middle of what two rectangles share.
        double x1, double y1, double x12, double y12, double x2, double y2, double x22, double y22);
    // How far the first span has to move to leave the second, which it hits. Half widths are computed if not given.
    static double crossX(
        double x1, double x12, double x2, double x22, const Value& x2w = nullptr, const Value& x1w = nullptr);

    // An area: { x, y, w, h }. One with a drawing `igd`, scaled by `i_s`, is hit only where that is filled.
    static bool checkHitPointObject(const Value& area, const Point& point);
    static bool checkHitDisplayObj(const Value& area, double x, double y); // { x, y, x2, y2 }

    // Coordinates are global here. An object off the stage is nowhere.
    static bool checkHitDisplay(const Ref<DisplayObject>&, double x, double y);
    static Value getDisplayAreaObject(const Ref<DisplayObject>&); // { x, y, x2, y2 }
    static bool checkHitDisplayLocal(const Ref<DisplayObject>&, double x, double y); // Parent's space, as if upright.
};

template <>
Class& classOf<QHitCheck>();
