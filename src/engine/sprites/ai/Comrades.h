// Those of a fighter's group who go for the same enemy, led by their AIs as he is. They make room for each other:
// whoever finds one before him waits for his turn, or goes round to the enemy's back.

#pragma once

#include "engine/sprites/BasicPerson.h"

class Comrades {
public:
    explicit Comrades(const QAI& ai);

    Ref<BasicPerson> ahead() const; // The next one on his line, on the way to the enemy. Null for nobody.
    // Fewer stand on the enemy's other side than before him on his own, and there is room.
    bool areFewerBehindEnemy() const;
    double lastBlow() const; // When one of them has begun one.
    bool hasRoom(int side) const; // Between the enemy and the world's end; -1: to the left of him.

private:
    double distance(const BasicPerson&) const;
    int sideOf(const BasicPerson&) const;
    bool isBefore(const BasicPerson&) const;

    const BasicPerson &m_person, &m_enemy;
    std::vector<Ref<BasicPerson>> m_all;
};
