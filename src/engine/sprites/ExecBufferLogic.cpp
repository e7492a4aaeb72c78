#include "engine/sprites/ExecBufferLogic.h"

#include "engine/base/QSetTimeout.h"
#include "engine/sprites/QGameSprite.h"

REFLECT(ExecBufferLogic, Object, start, bufferObj);

void ExecBufferLogic::construct(const Ref<QGameSprite>& sprite) { m_sprite = sprite.get(); }

void ExecBufferLogic::start(const Value& row)
{
    const Text effect = row["var"].text();
    if (effect == "霸体")
        m_sprite->isRigidBody = true;
    if (effect != "眩晕")
        return;
    const Ref<QSetTimeout> clock = QSetTimeout::getInstance();
    const double time = row["numTime"] ? row["numTime"].number() : 1000, now = clock->getNow();
    const Value former = bufferObj->get(effect);
    if (!former.isAbsent() && former["time"].number() - (now - former["execTime"].number()) > time)
        return; // The one that he has lasts longer.
    bufferObj->set(effect, record({ { "time", time }, { "execTime", now } }));
    clock->clearTimeout(m_timer);
    m_timer = clock->setTimeout(bind<&ExecBufferLogic::end>(this), time, {});
    m_sprite->xuanyun();
}

void ExecBufferLogic::end()
{
    m_timer = 0;
    m_sprite->xuanyunFin();
}

void ExecBufferLogic::stop()
{
    QSetTimeout::getInstance()->clearTimeout(std::exchange(m_timer, 0));
    retire();
}
