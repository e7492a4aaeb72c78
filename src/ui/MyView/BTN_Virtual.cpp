#include "ui/MyView/BTN_Virtual.h"

#include "assets/atlas/SwfSprite.h"
#include "shell/Tool_Function.h"
#include "shell/warn.h"

REFLECT(BTN_Virtual, Object, checkIn, hitTest, lookLike, tar, startX, endX, startY, endY, pointArr1, pointArr2,
    pointArr3, Arr_square, _圆心x, _圆心y, _半径);

namespace {

double areaOf(const Point& a, const Point& b, const Point& c)
{
    return std::abs((b.x - a.x) * (c.y - a.y) - (c.x - a.x) * (b.y - a.y)) / 2;
}

} // namespace

void BTN_Virtual::construct(unsigned kind, const Ref<List>& shape)
{
    lookLike = kind;
    if (shape->length() == 1 && takeFromMetadata(shape->at(0)))
        return;
    const auto number = [&](int index) { return shape->at(index).number(); };
    switch (kind) {
    case Square:
        takeSquare(shape);
        break;
    case Triangle:
        pointArr1 = { number(0), number(1) };
        pointArr2 = { number(2), number(3) };
        pointArr3 = { number(4), number(5) };
        m_area = areaOf(pointArr1, pointArr2, pointArr3);
        break;
    case Composite: {
        int next = 0;
        const auto take = [&](unsigned part) {
            const Ref<List> parts = list();
            for (int left = shape->at(next++).integer(); left > 0 && next < shape->length(); --left)
                parts->add(make<BTN_Virtual>(part, shape->at(next++).to<Ref<List>>()));
            return parts;
        };
        Arr_square = take(Square);
        m_triangles = take(Triangle);
        break;
    }
    case Circle:
        _圆心x = shape->at(0).integer();
        _圆心y = shape->at(1).integer();
        _半径 = shape->at(2).integer();
    }
}

bool BTN_Virtual::takeFromMetadata(const Value& object)
{
    const Ref<SwfSprite> sprite = dynamic_cast<SwfSprite*>(Tool_Function::compiled(object).object());
    const Value area = sprite ? sprite->metaData["鼠标区域"] : Value();
    if (area.isAbsent())
        return false;
    const auto place = [&](const char* key, double offset) { return static_cast<int>(area[key].number() + offset); };
    tar = sprite;
    if (area["形状"] == "圆") {
        lookLike = Circle;
        _半径 = area["半径"].integer();
        _圆心x = static_cast<int>(area["半径"].number() / 2 + sprite->x());
        _圆心y = static_cast<int>(area["半径"].number() / 2 + sprite->y());
    } else {
        startX = place("x0", sprite->x());
        endX = place("x1", sprite->x());
        startY = place("y0", sprite->y());
        endY = place("y1", sprite->y());
    }
    sprite->metaData = nullptr; // The area made here counts from now on.
    return true;
}

void BTN_Virtual::takeSquare(const Ref<List>& shape)
{
    if (tar = dynamic_cast<DisplayObject*>(Tool_Function::compiled(shape->at(0)).object()); tar) {
        Bounds bounds;
        tar->addBounds(bounds, tar->matrix());
        const Rectangle box = bounds.isNothing() || !std::isfinite(bounds.rectangle().width + bounds.rectangle().height)
            ? Rectangle{ tar->x(), tar->y(), 1, 1 }
            : bounds.rectangle();
        startX = static_cast<int>(box.x);
        endX = static_cast<int>(box.right());
        startY = static_cast<int>(box.y);
        endY = static_cast<int>(box.bottom());
    } else {
        startX = shape->at(0).integer();
        endX = shape->at(1).integer();
        startY = shape->at(2).integer();
        endY = shape->at(3).integer();
    }
    if (startX > endX || startY > endY)
        warn({ "正方形出错！" });
}

bool BTN_Virtual::isInTriangle(double x, double y) const
{
    const Point point{ x, y };
    return areaOf(point, pointArr1, pointArr2) + areaOf(point, pointArr2, pointArr3)
        + areaOf(point, pointArr3, pointArr1)
        == m_area;
}

bool BTN_Virtual::checkIn(int x, int y) const
{
    const auto isIn = [&](const Value& part) { return part.to<BTN_Virtual*>()->checkIn(x, y); };
    switch (lookLike) {
    case Square:
        return x >= startX && x <= endX && y >= startY && y <= endY;
    case Triangle:
        return isInTriangle(x, y);
    case Composite:
        return std::ranges::any_of(Arr_square->items, isIn) || std::ranges::any_of(m_triangles->items, isIn);
    case Circle:
        return static_cast<int>(std::hypot(x - _圆心x, y - _圆心y)) <= _半径;
    }
    return false;
}

bool BTN_Virtual::hitTest(const Ref<BTN_Virtual>& other, int dx, int dy) const
{
    const auto holds = [&](const Point& point, int margin = 0) {
        return point.x + dx >= startX - margin && point.x + dx <= endX + margin && point.y + dy >= startY - margin
            && point.y + dy <= endY + margin;
    };
    if (lookLike == Square)
        switch (other->lookLike) {
        case Square:
            return other->startX + dx <= endX && other->endY + dy >= startY && other->endX + dx >= startX
                && other->startY + dy <= endY;
        case Triangle:
            return holds(other->pointArr1) || holds(other->pointArr2) || holds(other->pointArr3);
        case Composite:
            return std::ranges::any_of(other->Arr_square->items,
                [&](const Value& part) { return hitTest(part.to<Ref<BTN_Virtual>>(), dx, dy); });
        case Circle:
            return holds({ double(other->_圆心x), double(other->_圆心y) }, other->_半径);
        }
    return lookLike == Triangle && other->lookLike == Square
        && other->hitTest(const_cast<BTN_Virtual*>(this), -dx, -dy);
}
