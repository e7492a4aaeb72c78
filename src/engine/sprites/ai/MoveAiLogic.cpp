#include "engine/sprites/ai/MoveAiLogic.h"

#include "engine/base/QSetTimeout.h"
#include "engine/sprites/ai/HitAiLogic.h"
#include "engine/sprites/ai/QAI.h"
#include "object/random.h"

static double aiTime() { return QSetTimeout::getInstance()->getNow(); }

MoveAiLogic::MoveAiLogic(QAI& ai) : m_ai(ai), m_lookTime(500 + 2000 * Random::next()) { }

void MoveAiLogic::advance(const HitAiLogic& choice)
{
    if (!choice.ao && !choice.fao)
        return;
    const std::shared_ptr<Attack> near = choice.ao, far = choice.fao; // What he does may change the choice.
    const BasicPerson& person = *m_ai.bp;
    // How far apart the lines are does not count, or who is small would never come over.
    m_isClose = distance() <= 4 * person.halfX;
    if (!m_isClose)
        return far ? holdFar(*far) : go(wayToTarget());
    if (near)
        return holdNear(*near);
    holdFar(*far);
    if (std::exchange(m_isNew, false))
        m_leaves = Random::next() < 0.6;
    m_leaves = m_leaves && !crosses(true);
}

double MoveAiLogic::distance() const { return std::abs(m_ai.target->x() - m_ai.bp->x()); }
int MoveAiLogic::wayToTarget() const { return m_ai.target->x() > m_ai.bp->x() ? 1 : -1; }

bool MoveAiLogic::isInReach(const Attack& attack) const
{
    const double scale = std::abs(m_ai.bp->scaleX());
    return attack.minX * scale < distance() && distance() < attack.maxX * scale;
}

void MoveAiLogic::go(int way)
{
    if (way > 0)
        m_ai.bp->key_right(true);
    else
        m_ai.bp->key_left(true);
}

// He is where he wants to be.
void MoveAiLogic::rest(bool looksForLine)
{
    constexpr double mockTime = 3000;
    const Ref<BasicPerson> person = m_ai.bp;
    if (const double now = aiTime(); now - m_lastMock > mockTime) {
        m_lastMock = now;
        if (Random::next() > 0.6)
            person->gotoAndPlayLabel("挑衅");
        return;
    }
    person->key_left(false);
    person->key_right(false);
    if (wayToTarget() > 0)
        person->turnRight();
    else
        person->turnLeft();
    if (looksForLine)
        crosses(false);
}

void MoveAiLogic::holdNear(const Attack& attack)
{
    const BasicPerson &person = *m_ai.bp, &target = *m_ai.target;
    // Closer than their bodies let them nobody comes, however short his blow is: he would push his enemy along.
    const bool touches = distance() <= person.halfX + target.halfX + 1;
    if (isInReach(attack))
        rest(false);
    else if (distance() < attack.minX * std::abs(person.scaleX()))
        go(-wayToTarget());
    else if (touches)
        rest(false);
    else
        go(wayToTarget());
    crosses(false);
}

void MoveAiLogic::holdFar(const Attack& attack)
{
    const Ref<BasicPerson> person = m_ai.bp;
    if (!m_place) {
        if (isInReach(attack))
            return rest(true);
        const double scale = std::abs(person->scaleX());
        const double away = attack.minX * scale + attack.moveW() * 0.8 * scale * Random::next();
        const double enemy = m_ai.target->x();
        const QWorld& world = *person->world();
        m_place = enemy - wayToTarget() * away;
        if (*m_place < world.leftBorder + person->halfX)
            m_place = enemy + away;
        else if (*m_place > world.rightBorder - person->halfX)
            m_place = enemy - away;
        m_way = *m_place > person->x() ? 1 : -1;
    }
    go(m_way);
    if ((person->x() - *m_place) * m_way > 0)
        m_place.reset();
    if (m_isClose)
        crosses(true);
}

bool MoveAiLogic::crosses(bool isTogether)
{
    const double now = aiTime();
    if (now - m_lastLook < m_lookTime)
        return false;
    m_lastLook = now;
    if ((m_ai.target->parent() == m_ai.bp->parent()) != isTogether)
        return false;
    m_ai.bp->jumpLine();
    return true;
}
