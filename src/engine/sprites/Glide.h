// A way that is made in even parts over a time, such as what a clip's next frame moves its figure by.

#pragma once

#include "display/geometry.h"

class Glide {
public:
    Glide() = default;
    Glide(const Point& way, double seconds) : m_way(way), m_left(way), m_seconds(seconds) { }

    // The part that falls into these seconds. All parts together are the way, and no more.
    Point advance(double seconds)
    {
        const double share = m_seconds > 0 ? seconds / m_seconds : 1;
        return { part(m_left.x, m_way.x * share), part(m_left.y, m_way.y * share) };
    }
    Point rest() const { return m_left; }

private:
    static double part(double& left, double wanted)
    {
        const double made = std::abs(left) < std::abs(wanted) ? left : wanted;
        left -= made;
        return made;
    }

    Point m_way, m_left;
    double m_seconds = 0;
};
