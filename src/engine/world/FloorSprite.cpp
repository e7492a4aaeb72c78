#include "engine/world/FloorSprite.h"

REFLECT(FloorSprite, PulsingSprite, shakeY);

void FloorSprite::y(double y)
{
    m_base = y;
    sink(m_base + m_shake);
}

void FloorSprite::shakeY(double shake)
{
    if (m_isSteady)
        return;
    m_shake = shake;
    sink(m_base + m_shake);
}
