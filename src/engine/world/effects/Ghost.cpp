/*
 * Fades by 0.05 a frame, so a full one is gone after some 20 frames and disposes of itself, and
 * meanwhile follows its sprite if it has one.
 */
#include "engine/world/effects/Ghost.h"

#include "display/stage.h"
#include "engine/world/WorldSprite.h"
#include "shell/Config.h"

REFLECT(Ghost, Image);

void Ghost::construct(const Ref<Texture>& texture, const Ref<WorldSprite>& sprite)
{
    Image::construct(texture);
    touchable(false);
    m_sprite = sprite;
    if (Config::NowGpu)
        Config::NowGpu->clock->add(this);
}

void Ghost::dispose()
{
    if (Config::NowGpu)
        Config::NowGpu->clock->remove(this);
    m_sprite = nullptr;
    Image::dispose();
    retire();
}

void Ghost::advanceTime(double)
{
    alpha(alpha() - 0.05);
    if (alpha() <= 0)
        return dispose();
    if (!m_sprite)
        return;
    constexpr double share = 0.02;
    // Closes 2% of the gap: from 100 away it moves 2, then 1.96.
    x(x() + (m_sprite->x() - x()) * share);
    y(y() + (m_sprite->superY() - y()) * share);
}
