// Brings a fighter to where his blows reach his enemy, and keeps him there. Now and then he mocks the enemy, or crosses
// to the other line of the floor. Many go round their enemy.

#pragma once

#include "engine/sprites/ai/Attack.h"

#include <optional>

class Comrades;
class HitAiLogic;
class QAI;

class MoveAiLogic {
public:
    explicit MoveAiLogic(QAI& ai);
    void advance(const HitAiLogic& choice);
    // The side of his enemy to which he goes round, on the other line: -1 for left, 0 when he doesn't.
    int roundTo() const { return m_roundTo; }

private:
    // Each gives false where nothing keeps him from the enemy.
    bool givesWay();
    bool goesRound(const Comrades& comrades, double room);
    void holdNear(const Attack&);
    void holdFar(const Attack&);
    double distance() const;
    bool isInReach(const Attack&) const;
    void rest(bool looksForLine);
    void go(int way);
    int wayToTarget() const;
    bool crosses(bool isTogether); // He does so if that is how he and his enemy stand.

    QAI& m_ai;
    std::optional<double> m_place; // Where he goes to strike from afar,
    int m_way = 1; // and in which direction that lay.
    int m_roundTo = 0;
    bool m_waits = false; // Behind a comrade, or
    bool m_stepsBack = false; // too close to him.
    bool m_isClose = false;
    bool m_isNew = true; // He has not been close with nothing but blows from afar. Then he may leave the line, once.
    bool m_leaves = false;
    double m_lastMock = 0, m_lastLook = 0;
    double m_lookTime; // Milliseconds between two looks for the enemy's line.
    double m_x = 0, m_lastStep = 0; // Where he is, and since when.
    double m_pauseEnd = 0; // Until then he stands, since something held him up.
};
