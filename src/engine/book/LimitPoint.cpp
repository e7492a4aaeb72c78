#include "engine/book/LimitPoint.h"

REFLECT(LimitPoint, Object, setSize, changeTo, update, close, readonly(point), isTop, width, height);

void LimitPoint::setSize(double wid, double hei, const Point& first)
{
    width = wid;
    height = hei;
    update(first.x, first.y);
}

void LimitPoint::changeTo(const Text& edge) { isTop = edge == "top"; }

// The sheet's edge holds the corner at the near end of the binding, its diagonal at the far one.
void LimitPoint::update(double x, double y)
{
    const double edge = isTop ? 0 : height;
    const bool isBeyond = isTop ? y < edge : y > edge;
    const double end = isBeyond ? height - edge : edge;
    const double reach = isBeyond ? std::hypot(width, height) : width;
    const double share = std::min(1.0, reach / std::max(std::hypot(x, y - end), 1e-9));
    m_point = { x * share, end + (y - end) * share };
    if (std::abs(m_point.x) > width)
        m_point = { std::copysign(width, m_point.x), edge };
}

void LimitPoint::close() { m_point = { width, isTop ? 0 : height }; }
