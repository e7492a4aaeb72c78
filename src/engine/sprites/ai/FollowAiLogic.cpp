#include "engine/sprites/ai/FollowAiLogic.h"

#include "display/stage.h"
#include "engine/base/QSetTimeout.h"
#include "shell/Config.h"

REFLECT(FollowAiLogic, Object, follow);

void FollowAiLogic::construct(const Ref<QAI>& ai)
{
    m_ai = ai;
    m_stopX = NAN;
    ai->bp->addEventListener(QMovieClip::EVENT_MC_DISPOSE, bind<&FollowAiLogic::dispose>(this));
}

void FollowAiLogic::dispose()
{
    const Ref<FollowAiLogic> kept = this;
    follow(nullptr);
    m_ai = nullptr;
    retire();
}

void FollowAiLogic::follow(const Ref<QGameSprite>& leader)
{
    if (std::exchange(m_leader, leader) == leader || !Config::NowGpu)
        return;
    if (leader) {
        Config::NowGpu->clock->add(this);
        return;
    }
    Config::NowGpu->clock->remove(this);
    m_way = 0;
    if (const Ref<BasicPerson> person = m_ai->bp) {
        person->key_left(false);
        person->key_right(false);
    }
}

void FollowAiLogic::advanceTime(double)
{
    const Ref<FollowAiLogic> kept = this;
    if (m_ai->isDispose || m_leader->isDispose)
        return dispose();
    const Ref<BasicPerson> person = m_ai->bp;
    if (!m_ai->isStart)
        return;
    if (person->isDie)
        return follow(nullptr);
    if (m_leader->parent() != person->parent())
        person->jumpLine();
    if (waits() || m_leader->x() == m_stopX)
        return;
    const double behind = m_leader->x() - m_leader->width() * m_leader->gameDirection();
    go(person->x() > behind ? -1 : 1);
}

// He has come up to a leader who walks on. If he started again with the leader's next step he would dash, as whoever
// starts twice in a short time does. Not each frame of a walk has a step.
bool FollowAiLogic::waits()
{
    constexpr double betweenSteps = 200; // Milliseconds
    const double now = engineTime(), gap = std::abs(m_leader->x() - m_ai->bp->x());
    if (std::exchange(m_leaderX, m_leader->x()) != m_leader->x())
        m_lastStep = now;
    return !std::isnan(m_stopX) && now - m_lastStep < betweenSteps && gap < 1.5 * m_leader->width();
}

void FollowAiLogic::go(int way)
{
    if ((m_way == -way || mayStay()) && hasArrived())
        return;
    m_way = way;
    m_stopX = NAN;
    if (way > 0)
        m_ai->bp->key_right(true);
    else
        m_ai->bp->key_left(true);
}

// Whoever stands behind his leader takes no step back for a few units, and nobody walks against a wall.
bool FollowAiLogic::mayStay()
{
    constexpr double firstSteps = 300; // Milliseconds, in which he may turn round, too.
    const Ref<BasicPerson> person = m_ai->bp;
    const bool hasMoved = std::exchange(m_x, person->x()) != person->x();
    if (person->keyX == 0)
        return (m_leader->x() - person->x()) * m_leader->gameDirection() > m_leader->width() / 2;
    return !hasMoved && engineTime() - person->gotoAndPlayTime > firstSteps;
}

bool FollowAiLogic::hasArrived()
{
    const Ref<BasicPerson> person = m_ai->bp;
    if (std::abs(person->x() - m_leader->x()) >= m_leader->width())
        return false;
    if (person->gameDirection() != m_leader->gameDirection())
        person->turnDirection();
    person->key_left(false);
    person->key_right(false);
    m_stopX = m_leader->x();
    return true;
}
