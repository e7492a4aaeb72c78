/*
 * Compares points and upright rectangles by their edges. Rectangles are taken apart into a span
 * for each axis, and the forms with width and height are turned into corners first. Displays are
 * reduced to such corners, in global space or in their parent's. An area with a drawing is tested
 * by its box first, and only a point inside that reaches the drawing.
 */
#include "engine/base/QHitCheck.h"

#include "display/stage.h"
#include "engine/base/Util.h"

REFLECT(QHitCheck, Object, checkHitPoint, checkHitPoint2, checkIsHit, checkIsHit2, checkIsHitX, crossPoint, crossX,
    checkHitPointObject, checkHitDisplayObj, checkHitDisplay, getDisplayAreaObject, checkHitDisplayLocal, resize,
    addCheck, removeCheck, clear, checkHit, checkAllkHit, addHitNode, addHit, rootTN, hitV, debugSp);

// Points

bool QHitCheck::checkHitPoint(double x, double y, double w, double h, const Point& point)
{
    return checkHitPoint2(x, y, x + w, y + h, point.x, point.y);
}

bool QHitCheck::checkHitPoint2(double x, double y, double x2, double y2, double cx, double cy)
{
    return !(cx < x || cx > x2 || cy < y || cy > y2);
}

bool QHitCheck::checkHitPointObject(const Value& area, const Point& point)
{
    const double x = area["x"].number(), y = area["y"].number();
    if (!checkHitPoint(x, y, area["w"].number(), area["h"].number(), point))
        return false;
    if (area["igd"].isAbsent())
        return true;
    if (area["bd"].isAbsent()) { // The drawing is kept with the area, at the scale that it had at first.
        const Value drawing = Class::named("QShap")->create({});
        drawing.call("drawCanvas", { area["igd"] });
        drawing.set("scale", area["i_s"].isAbsent() ? 1 : area["i_s"].number());
        area.set("bd", drawing);
    }
    auto* drawing = area["bd"].as<DisplayObject>();
    // The point is taken from the area's corner and then back through the drawing's scale: 140 in
    // an area at 100 with scale 2 becomes 20.
    return drawing && drawing->hitTest(drawing->matrix().inverse() * Point{ point.x - x, point.y - y });
}

// Rectangles

bool QHitCheck::checkIsHitX(double x1, double x12, double x2, double x22) { return x1 < x2 ? x12 > x2 : x22 > x1; }

bool QHitCheck::checkIsHit(double x1, double y1, double x12, double y12, double x2, double y2, double x22, double y22)
{
    // Both axes have to overlap. The comparison is strict: 0 to 10 and 10 to 20 do not hit.
    return checkIsHitX(x1, x12, x2, x22) && checkIsHitX(y1, y12, y2, y22);
}

bool QHitCheck::checkIsHit2(double x1, double y1, double w1, double h1, double x2, double y2, double w2, double h2)
{
    return checkIsHit(x1, y1, x1 + w1, y1 + h1, x2, y2, x2 + w2, y2 + h2);
}

Point QHitCheck::crossPoint(double x1, double y1, double x12, double y12, double x2, double y2, double x22, double y22)
{
    // The shared part runs from the greater start to the smaller end: 0 to 10 and 6 to 20 share 6
    // to 10, with the middle 8.
    return { (std::max(x1, x2) + std::min(x12, x22)) / 2, (std::max(y1, y2) + std::min(y12, y22)) / 2 };
}

double QHitCheck::crossX(double x1, double x12, double x2, double x22, const Value& x2w, const Value& x1w)
{
    const auto half = [](const Value& given, double width) {
        // The width loses its fraction before it is halved, and the half is rounded down: 25.8
        // gives 12.
        return given.isAbsent() ? std::floor(toInt32(width) / 2.0) : given.number();
    };
    // The sign is the direction. A span from 0 to 10 that hits one from 8 to 28 gets -2, two to
    // the left.
    const double toTheLeft = x2 - x12, toTheRight = x22 - x1;
    if (x1 < x2)
        return x1 < x2 + half(x2w, x22 - x2) ? toTheLeft : toTheRight;
    return x2 < x1 + half(x1w, x12 - x1) ? toTheRight : toTheLeft;
}

// Displays

bool QHitCheck::checkHitDisplayObj(const Value& area, double x, double y)
{
    return !area.isAbsent()
        && checkHitPoint2(area["x"].number(), area["y"].number(), area["x2"].number(), area["y2"].number(), x, y);
}

Value QHitCheck::getDisplayAreaObject(const Ref<DisplayObject>& object)
{
    if (!object || !object->stage())
        return nullptr;
    const Ref<DisplayObject> parent = object->parent();
    const Rectangle bounds = object->getBounds(parent.get());
    const Point first = parent->localToGlobal({ bounds.x, bounds.y });
    const Point second = parent->localToGlobal({ bounds.right(), bounds.bottom() });
    return record({ { "x", first.x }, { "y", first.y }, { "x2", second.x }, { "y2", second.y } });
}

bool QHitCheck::checkHitDisplay(const Ref<DisplayObject>& object, double x, double y)
{
    // Off the stage the area is null, which counts as no hit.
    return checkHitDisplayObj(getDisplayAreaObject(object), x, y);
}

bool QHitCheck::checkHitDisplayLocal(const Ref<DisplayObject>& object, double x, double y)
{
    // The pivot is in the object's own units, so it is scaled first: x 100, pivot 20 and scale 0.5
    // put the left edge at 90.
    const double left = object->x() - object->pivotX() * object->scaleX();
    const double top = object->y() - object->pivotY() * object->scaleY();
    return checkHitPoint2(left, top, left + object->width(), top + object->height(), x, y);
}
