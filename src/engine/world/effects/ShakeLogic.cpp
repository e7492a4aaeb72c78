/*
 * A timer calls step() again and again, which by turns lifts the ground and lets it fall; move()
 * spreads the distance over layers, floors and sprites. shake() adds to what is left and starts
 * the timer only when none runs, so requests that overlap become one shake with the latest
 * settings.
 */
#include "engine/world/effects/ShakeLogic.h"

#include "engine/base/QSetTimeout.h"
#include "engine/movie/ExecQScript.h"
#include "engine/world/QBackground.h"
#include "engine/world/QWorld.h"
#include "engine/world/effects/HitTextEffect.h"

REFLECT(ShakeLogic, Object, shake);

void ShakeLogic::construct(const Ref<QWorld>& world) { m_world = world; }

void ShakeLogic::shake(int count, double timeScale, double amplitude, int type)
{
    const double usual = m_world->formatPower(5) / m_world->bgScale();
    m_amplitude = amplitude != 0 && !std::isnan(amplitude) ? amplitude : usual;
    m_period = 30 / (timeScale > 0 ? timeScale : 1);
    m_type = type;
    m_left = std::clamp(m_left + count, 0, 100);
    m_isStrong = true;
    if (m_timer == 0)
        step();
    if (const Ref<List> runners = ExecQScript::execCatch)
        for (const Value& runner : std::vector<Value>(runners->items))
            runner.as<ExecQScript>()->onShake();
}

void ShakeLogic::step()
{
    m_timer = 0;
    m_isUp = !m_isUp;
    move(m_isUp ? m_amplitude : 0);
    // Counted after each fall: from rest, a count of 1 gives two jumps, as m_left goes 1, 0, -1.
    if (!m_isUp && --m_left < 0) {
        m_left = 0;
        return;
    }
    m_timer = QSetTimeout::getInstance()->setTimeout(bind<&ShakeLogic::step>(this), m_period, {});
}

void ShakeLogic::move(double distance)
{
    // The fall back to 0 leaves m_isStrong alone, so a request that comes while the ground is up
    // still gets its hard jump.
    const bool isWhole = m_type == 1, isStrong = distance != 0 && std::exchange(m_isStrong, false);
    const double jump = isStrong && !isWhole ? 1.5 * distance : distance;
    const std::vector<Ref<QWorldBackground>> layers = m_world->bgSp->layers();
    for (const Ref<QWorldBackground>& layer : layers)
        if (layer != layers.front() || isWhole || isStrong || distance == 0) // The sky only shakes with the first jump.
            layer->shakeY(jump);
    // Type 1 moves the whole container, so the floors in it get 0; otherwise they would move
    // twice.
    m_world->zwc->shakeY(isWhole ? distance : 0);
    for (const Ref<DisplayObject>& child : std::vector(m_world->zwc->children()))
        if (auto* floor = dynamic_cast<FloorSprite*>(child.get()))
            floor->shakeY(isWhole ? 0 : jump);
    if (m_world->he->parent())
        m_world->he->y(m_world->zwc->floorOffset() + (isWhole ? 0 : distance / 2));
}
