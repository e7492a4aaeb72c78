#include "engine/sprites/PowerLogic.h"

#include "display/stage.h"
#include "engine/base/QSetTimeout.h"
#include "engine/sprites/BasicPerson.h"
#include "shell/Config.h"

REFLECT(PowerLogic, Object, start, exec, stop, bl, isPlay);

void PowerLogic::construct(const Ref<BasicPerson>& person)
{
    m_person = person.get();
    person->addEventListener(QMovieClip::EVENT_MC_DISPOSE, bind<&PowerLogic::dispose>(this));
}

void PowerLogic::start(const Value& skill)
{
    m_skill = skill;
    m_charged = bl = 0;
    m_last = engineTime();
    isPlay = true;
    if (Config::NowGpu)
        Config::NowGpu->clock->add(this);
}

void PowerLogic::advanceTime(double)
{
    const Ref<PowerLogic> kept = this;
    const Ref<BasicPerson> person = m_person;
    const double now = engineTime();
    m_charged += (now - std::exchange(m_last, now)) * person->timeScale();
    const Value skill = m_skill, longest = skill["chargeTime"];
    const double over = m_charged - skill["time"].number();
    if (over > 0 && longest.isAbsent() && goOn())
        return;
    bl = over > 0 ? 1 : m_charged / skill["time"].number();
    person->dispatchEventWith(BasicPerson::EVENT_POWER_PROGRESS, false, bl);
    if (isPlay && m_skill == skill && !longest.isAbsent() && over > longest.number() && !goOn() && !exec())
        person->endSkill();
}

bool PowerLogic::goOn() { return m_skill["gotoSkill"] && m_person->gotoSkill(m_skill["gotoSkill"].text()); }

bool PowerLogic::exec()
{
    const Ref<PowerLogic> kept = this;
    const Value skill = m_skill;
    const bool isFull = std::exchange(bl, 0) == 1;
    const Text act = skill["act2"].text();
    stop();
    if (isFull)
        m_person->execBufferByObj(skill);
    if (!isFull || !act)
        return false;
    m_person->gotoAndPlayAct(act);
    return true;
}

void PowerLogic::stop()
{
    if (Config::NowGpu)
        Config::NowGpu->clock->remove(this);
    if (std::exchange(isPlay, false))
        m_person->dispatchEventWith(BasicPerson::EVENT_POWER_END_LISTENER);
}

void PowerLogic::dispose()
{
    if (Config::NowGpu)
        Config::NowGpu->clock->remove(this);
    isPlay = false;
    retire();
}
