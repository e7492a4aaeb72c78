/*
 * Plays out one blow on a victim. Starting it notes where both stand, may halt the attacker, makes
 * the sparks and joins the clock, which then shakes the victim step by step. At the end both are
 * put back, the callback is told and the attacker goes on, unless a timer is to free him. Whoever
 * is in the attacker's setStopObj holds him, and an empty m_victim means that the blow is over.
 */
#include "engine/world/effects/HitEffectLogic.h"

#include "display/stage.h"
#include "engine/base/QSetTimeout.h"
#include "engine/base/Util.h"
#include "engine/base/tell.h"
#include "engine/movie/ExecQScript.h"
#include "engine/world/QWorld.h"
#include "engine/world/WorldSprite.h"
#include "engine/world/effects/play_once.h"
#include "object/statics.h"
#include "shell/Config.h"

REFLECT(HitEffectLogic, Object, start, timeScale, stopDelay, num);

// One blow for each victim; the entry also keeps the effect alive while it runs.
static std::map<const Object*, Ref<HitEffectLogic>> running; // By the victims.
static const Statics statics(Lifetime::Restart, running);

static void moveTo(QMovieClip& clip, double x)
{
    if (auto* sprite = dynamic_cast<WorldSprite*>(&clip))
        sprite->moveToX(x, 1, Ref(sprite)); // The world's borders hold him. He pushes nobody.
    else
        clip.x(x);
}

Ref<QMovieClip> HitEffectLogic::start(const Ref<WorldSprite>& who, const Value& hit, const Ref<QMovieClip>& victim,
    const Value& area, const Function& hitFinFun, const Value& finCS, int num, double stopTime, const Text& mcName,
    int gsNum, double shankNum)
{
    const Ref<HitEffectLogic> kept = this;
    // The former blow puts the victim back before his place is noted below; otherwise a shaken
    // place would become his own. The extra reference is needed because finish() erases the entry.
    if (const auto former = running.find(victim.get()); former != running.end())
        Ref(former->second)->finish();
    running[victim.get()] = this;
    m_attacker = who;
    m_victim = victim;
    m_onEnd = hitFinFun;
    m_value = finCS;
    this->num = num;
    m_attackerSteps = gsNum;
    m_steps = 0;
    m_lastStep = 0;
    // Arms the two endings, each of which runs once.
    m_isVictimDone = m_isAttackerDone = false;

    const Value effect = record({ { "libObj", "effect" }, { "mcName", mcName } });
    playSound(hit, area, effect);
    if (num >= 4)
        pulse();
    m_victimX = victim->x();
    m_attackerX = who->x();
    const Ref<QWorld> world = who->world();
    m_push = who->gameDirection() * (world ? world->formatPower(shankNum) : shankNum * Util::powerScale);
    const Value described = finCS["o"]["o"].isAbsent() ? finCS["o"] : finCS["o"]["o"];
    if (!described["hns"] && !hit["hns"])
        hold(stopTime);

    m_sparks = make<QMovieClip>(effect["libObj"], effect["mcName"].text(), 1, false, false, true, nullptr);
    playOnce(m_sparks);
    if (Config::NowGpu)
        Config::NowGpu->clock->add(this);
    return m_sparks;
}

void HitEffectLogic::timeScale(double scale)
{
    // A scale of 2 means at least 40 ms between steps.
    m_period = 20 * scale;
    if (m_sparks && !m_sparks->isDispose)
        m_sparks->timeScale(scale);
}

// The victim's scripts may choose other sparks, and make a sound of their own.
void HitEffectLogic::playSound(const Value& hit, const Value& area, const Value& effect) const
{
    if (m_victim->ecq && m_victim->ecq->onUnderAttack(m_attacker, hit, area, effect))
        return;
    const Value own = m_victim->mcObj["property"];
    const Value& source = hit["dus"] ? hit : own;
    if (source["dus"])
        tell([&] { Util::playSoundFromStr(record({ { "dus", source["dus"] } }), "dus"); }, {});
}

void HitEffectLogic::pulse() const
{
    const auto* struck = dynamic_cast<const WorldSprite*>(m_victim.get());
    // The attacker comes first if the camera follows both; if it follows neither, nothing shakes.
    const WorldSprite* followed = m_attacker->isCameraFollow ? m_attacker.get()
        : struck && struck->isCameraFollow                   ? struck
                                                             : nullptr;
    if (followed && followed->world())
        followed->world()->shakeScale(1.02);
}

// Holding the attacker

bool HitEffectLogic::holds() const { return m_attacker->setStopObj == static_cast<const Object*>(this); }

// A stronger blow takes him over from the one that holds him, with all that stands still.
void HitEffectLogic::hold(double stopTime)
{
    const Ref<HitEffectLogic> former = dynamic_cast<HitEffectLogic*>(m_attacker->setStopObj.get());
    if (former) {
        // The former blow's num has to be exceeded, by num or by the attacker's steps: against 4,
        // a blow with 4 and 0 leaves him be, one with 5 and 0 or 4 and 6 takes him.
        if (former->num >= num && former->num >= m_attackerSteps)
            return;
        // The flags move along, so that only the new holder sets him going again.
        m_holdsClip = std::exchange(former->m_holdsClip, false);
        m_holdsFlight = std::exchange(former->m_holdsFlight, false);
    } else if (m_attacker->isPlay() || m_attacker->isLoopStop()) {
        m_holdsClip = true;
    } else if (m_attacker->isThrown()) {
        m_holdsFlight = true;
    } else {
        // He neither plays nor flies, so there is nothing to halt or resume.
        return;
    }
    m_attacker->setStopObj = this;
    keepHolding();
    // Without a time there is no timer, and finishAttacker() frees him.
    if (stopTime != 0)
        m_releaseTimer = QSetTimeout::getInstance()->setTimeout(bind<&HitEffectLogic::release>(this), stopTime, {});
}

void HitEffectLogic::keepHolding() const
{
    // Runs every frame, as something else may have set him going again.
    if (!holds())
        return;
    if (m_holdsClip && m_attacker->isPlay())
        m_attacker->stop();
    if (m_holdsFlight && m_attacker->isThrown())
        m_attacker->holdThrow();
}

void HitEffectLogic::release()
{
    // Zero tells finish() and finishAttacker() that no timer is pending.
    QSetTimeout::getInstance()->clearTimeout(std::exchange(m_releaseTimer, 0));
    const Ref<WorldSprite> attacker = m_attacker;
    if (!m_victim)
        m_attacker = nullptr; // All else is over.
    // A stronger blow has taken him over and will free him.
    if (attacker->setStopObj != static_cast<const Object*>(this))
        return;
    attacker->setStopObj = nullptr;
    const bool held = std::exchange(m_holdsClip, false), flew = std::exchange(m_holdsFlight, false);
    if (held && !attacker->isDispose)
        attacker->play();
    if (flew && !attacker->isDispose)
        attacker->resumeThrow();
}

// Steps

void HitEffectLogic::advanceTime(double)
{
    const Ref<HitEffectLogic> kept = this;
    keepHolding();
    const double now = engineTime();
    // One step a frame at most; missed ones are not made up for.
    if (now - m_lastStep > m_period) {
        m_lastStep = now;
        step();
    }
}

void HitEffectLogic::step()
{
    if (m_steps < num)
        moveTo(*m_victim, m_victim->x() + m_push);
    if (m_steps < m_attackerSteps)
        m_attacker->moveToX(m_attacker->x() - m_push);
    // With a push of 15 and four steps the victim stands at +15, 0, +15 and 0. After an odd number
    // finishVictim() brings him back. The attacker moves the opposite way.
    m_push = -m_push;
    ++m_steps;
    if (m_steps >= num)
        finishVictim();
    // The longer count ends it all: with 4 and 2 the attacker is done after the second step, the
    // victim after the fourth. With no steps of his own, the attacker waits for the end.
    if (m_steps >= std::max(m_attackerSteps, num))
        finish();
    else if (m_attackerSteps > 0 && m_steps >= m_attackerSteps)
        finishAttacker();
}

void HitEffectLogic::finish()
{
    const Ref<HitEffectLogic> kept = this;
    if (!m_victim)
        return;
    if (Config::NowGpu)
        Config::NowGpu->clock->remove(this);
    // Erased before the callback, which may start a new blow on the same victim.
    if (const auto own = running.find(m_victim.get()); own != running.end() && own->second == this)
        running.erase(own);
    finishAttacker();
    finishVictim();
    if (m_sparks->mcObj.isAbsent()) // There are none, and so no end of them.
        m_sparks->dispose();
    m_victim = nullptr;
    // A pending timer still needs the attacker; release() then lets go of him.
    if (m_releaseTimer == 0)
        m_attacker = nullptr;
}

void HitEffectLogic::finishVictim()
{
    if (std::exchange(m_isVictimDone, true))
        return;
    moveTo(*m_victim, m_victimX);
    // Told after he is back in place, and only once.
    tell(std::exchange(m_onEnd, nullptr), { m_value });
}

void HitEffectLogic::finishAttacker()
{
    if (std::exchange(m_isAttackerDone, true))
        return;
    if (m_attackerSteps > 0)
        m_attacker->moveToX(m_attackerX);
    // With a timer running, that decides when he goes on.
    if (m_releaseTimer == 0)
        release();
}
