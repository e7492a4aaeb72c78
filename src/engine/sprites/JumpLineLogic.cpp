#include "engine/sprites/JumpLineLogic.h"

#include "display/stage.h"
#include "display/tween.h"
#include "engine/sprites/QGameSprite.h"
#include "object/statics.h"
#include "shell/Config.h"

REFLECT(JumpLineLogic, Object, jumpTargetScale, jump);

static const Statics statics(Lifetime::Run, JumpLineLogic::jumpTargetScale);

void JumpLineLogic::construct(const Ref<QGameSprite>& person) { m_person = person.get(); }

void JumpLineLogic::jump(int type)
{
    const Ref<QWorld> world = m_person->world();
    if (m_isCrossing || !world || !Config::NowGpu)
        return;
    const int target = m_person->parent() == world->mosterSp ? 2 : 1;
    if (type != 0)
        showWay();
    m_isCrossing = true;
    m_person->currType = QGameSprite::untouchable; // A label that begins makes him touchable again.
    m_person->isHoleMovie = true;
    m_wasPushed = std::exchange(m_person->isCheckBorder, false);

    const Value own = m_person->getCurrFrameInfo()["跳界时间"];
    const double each = own.isNumber() ? own.number() : type == 0 ? 0.002 : 0.004; // Seconds for a unit of 1536.
    const double speed = m_person->timeScale() > 0 ? m_person->timeScale() : 1; // He would never arrive.
    const double seconds = each * (world->line1 - world->line2) / world->powerScale() / speed;
    const Ref<Tween> way = make<Tween>(Ref(m_person), seconds);
    way->animate("y", target == 1 ? world->line1 : world->line2);
    way->animate("jScale", target == 1 ? 1 : jumpTargetScale);
    way->onUpdate = bind<&QGameSprite::flushShadowImg>(m_person);
    way->onComplete = whileAlive(m_person, [=, this, kept = Ref(this)] { arrive(target); });
    Config::NowGpu->clock->add(way);
}

void JumpLineLogic::showWay()
{
    const auto play = [&](const char* label) {
        if (!m_person->getIsExistLabel(label))
            return false;
        if (m_person->currPlayLabel() != label) {
            m_person->isHoleMovie = false;
            m_person->isLoop = true;
            m_person->gotoAndPlayLabel(label);
        }
        return true;
    };
    if (m_person->isFly())
        play("飞待机");
    else if (!play("走"))
        play("跑");
}

void JumpLineLogic::arrive(int line)
{
    const Ref<QGameSprite> person = m_person;
    m_isCrossing = false;
    person->line(line);
    person->isCheckBorder = m_wasPushed;
    person->currType = QGameSprite::unguarded;
    person->isHoleMovie = false;
    if (person->currPlayLabel() != "飞待机") {
        person->jumpY(0);
        Text landing = person->f_label();
        for (const char* usual : { "落地", "跳落地" })
            if (!landing && person->getIsExistLabel(usual))
                landing = usual;
        if (!landing) {
            person->checkBorder();
            person->wait();
            return;
        }
        person->gotoAndPlayLabel(landing);
    }
    person->checkBorder();
}
