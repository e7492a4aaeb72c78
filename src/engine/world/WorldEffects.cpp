#include "engine/world/WorldEffects.h"

#include "engine/world/FloorSprite.h"
#include "engine/world/QBackground.h"
#include "engine/world/QWorld.h"

void WorldEffects::showEffectText(const Text&, double, double, unsigned, double) { }
void WorldEffects::soundWave(const Point&, double, double, double) { }

void WorldEffects::shake(int, double, double, double zoom, int)
{
    if (!std::isnan(zoom) && zoom != 1)
        shakeScale(zoom);
}

void WorldEffects::shakeScale(double zoom, double time)
{
    for (const Ref<PulsingSprite>& layer : { Ref<PulsingSprite>(m_world.bgSp), Ref<PulsingSprite>(m_world.fBgSp),
             Ref<PulsingSprite>(m_world.floorSp), Ref<PulsingSprite>(m_world.shadowSp) })
        if (layer)
            layer->setScale(zoom, time);
}
