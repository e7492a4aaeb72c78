#include "engine/sprites/ai/Comrades.h"

#include "engine/sprites/ai/QAI.h"

Comrades::Comrades(const QAI& ai) : m_person(*ai.bp), m_enemy(*ai.target)
{
    for (const Value& one : m_person.world()->persons->items)
        if (const Ref<BasicPerson> other = one.as<BasicPerson>(); other && other != &m_person
            && other->group == m_person.group && !other->isDie && other->ai && other->getAi()->isStart
            && other->getAi()->target == &m_enemy)
            m_all.push_back(other);
}

double Comrades::distance(const BasicPerson& person) const { return std::abs(person.x() - m_enemy.x()); }
int Comrades::sideOf(const BasicPerson& person) const { return person.x() < m_enemy.x() ? -1 : 1; }

// Those on the enemy's line come first, then the nearest. Of two on one spot one has to be the first.
bool Comrades::isBefore(const BasicPerson& other) const
{
    const auto rank = [this](const BasicPerson& person) {
        return std::tuple(person.parent() != m_enemy.parent(), distance(person), &person);
    };
    return rank(other) < rank(m_person);
}

Ref<BasicPerson> Comrades::ahead() const
{
    Ref<BasicPerson> next;
    for (const Ref<BasicPerson>& other : m_all)
        if (other->parent() == m_person.parent() && sideOf(*other) == sideOf(m_person) && isBefore(*other)
            && (!next || distance(*other) > distance(*next)))
            next = other;
    return next;
}

double Comrades::lastBlow() const
{
    double last = -INFINITY;
    for (const Ref<BasicPerson>& other : m_all)
        last = std::max(last, other->getAi()->lastBlow());
    return last;
}

bool Comrades::hasRoom(int side) const
{
    const QWorld& world = *m_person.world();
    const double needed = 2 * (m_person.halfX + m_enemy.halfX);
    return side < 0 ? m_enemy.x() - needed > world.leftBorder : m_enemy.x() + needed < world.rightBorder;
}

bool Comrades::areFewerBehindEnemy() const
{
    const int side = sideOf(m_person);
    int before = 0, behind = 0;
    for (const Ref<BasicPerson>& other : m_all) {
        const int way = other->getAi()->roundTo(); // Where he will be counts.
        if ((way != 0 ? way : sideOf(*other)) != side)
            ++behind;
        else if (isBefore(*other))
            ++before;
    }
    return behind < before && hasRoom(-side);
}
