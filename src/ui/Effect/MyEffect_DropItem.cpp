#include "ui/Effect/MyEffect_DropItem.h"

REFLECT(MyEffect_DropItem, Object, initialize, setTarget, x, readonly(endOffsetX));

void MyEffect_DropItem::initialize(int startMX, int startMY, double decayMX, double decayMY, int decayTime)
{
    m_hops.clear();
    m_end = 0;
    m_x = 0;
    for (; decayTime > 0; --decayTime) {
        m_hops.push_back({ startMX, startMY, m_end });
        m_end += 2 * startMX;
        startMX = static_cast<int>(startMX * (1 - decayMX));
        startMY = static_cast<int>(startMY * (1 - decayMY));
    }
}

void MyEffect_DropItem::setTarget(const Ref<DisplayObject>& target)
{
    m_target = target;
    m_startX = static_cast<int>(target->x());
    m_startY = static_cast<int>(target->y());
}

void MyEffect_DropItem::x(double value)
{
    m_x = value;
    m_target->x(m_startX + value);
    m_target->y(m_startY + heightAt(value));
}

// Heights count downwards, as on the display. A hop to the left hangs below the line.
double MyEffect_DropItem::heightAt(double x) const
{
    const auto hop = std::ranges::find_if(
        m_hops, [&](const Hop& hop) { return std::abs(hop.start + 2 * hop.half) >= std::abs(x); });
    if (hop == m_hops.end() || hop->half == 0) // A hop without a width stays on the ground.
        return 0;
    const double part = (x - hop->start) / hop->half; // 0 to 2
    const double rise = hop->height * part * (2 - part);
    return x < hop->start ? rise : -rise;
}
