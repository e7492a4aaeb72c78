/*
 * Keeps a sprite burning by a chain of flames: each one, on reaching its second frame, lights the
 * next at the sprite's current place. Stopping only clears the flag, so the chain ends while the
 * last flames play on.
 */
#include "engine/world/effects/FireEffectLogic.h"

#include "device/device.h"
#include "engine/assets/QAssetManager.h"
#include "engine/world/WorldSprite.h"
#include "engine/world/effects/play_once.h"

REFLECT(FireEffectLogic, Object, start, stop, timeScale);

// Held without a reference: dispose() has to come before the sprite goes.
void FireEffectLogic::construct(const Ref<WorldSprite>& sprite) { m_sprite = sprite.get(); }

void FireEffectLogic::dispose()
{
    stop();
    m_flame = nullptr;
    m_sprite = nullptr;
    retire();
}

void FireEffectLogic::start()
{
    m_isBurning = true;
    const double now = Device::current().now();
    // The time counts from the last lighting or stop. Within it the flag is set all the same, so a
    // flame that has yet to reach frame 2 carries the fire on.
    if (now - m_lastChange <= 300)
        return;
    m_lastChange = now;
    burn();
}

void FireEffectLogic::stop()
{
    if (std::exchange(m_isBurning, false))
        m_lastChange = Device::current().now();
}

void FireEffectLogic::timeScale(double scale)
{
    m_timeScale = scale;
    if (m_flame && !m_flame->isDispose)
        m_flame->timeScale(scale);
}

void FireEffectLogic::burn()
{
    const Value library = QAssetManager::getInstance()->getLibObj("effect");
    const Ref<Container> place = m_sprite->parent();
    // This breaks the chain; it takes another start() to light it.
    if (library.isAbsent() || !place)
        return;
    m_flame = make<QMovieClip>(library, "特效火", 1, false, false, true, nullptr);
    m_flame->scale(m_sprite->scale());
    m_flame->direction(m_sprite->direction());
    m_flame->alpha(0.3);
    m_flame->blendMode("add");
    m_flame->color(0xFF6600);
    m_flame->x(m_sprite->x());
    m_flame->y(m_sprite->y());
    m_flame->timeScale(m_timeScale);
    m_flame->addEventListener(QMovieClip::EVENT_ENTER_FRAME, bind<&FireEffectLogic::onFlame>(this));
    playOnce(m_flame);
    place->addChildAt(m_flame, place->getChildIndex(Ref(m_sprite)) + 1);
}

void FireEffectLogic::onFlame(const Ref<Event>& event)
{
    if (m_isBurning && dynamic_cast<QMovieClip&>(*event->target).currFrame == 2)
        burn();
}
