// Chooses the blow with which a fighter strikes his enemy, and the one for which he comes closer.

#pragma once

#include "engine/sprites/ai/Attack.h"

class QAI;

class HitAiLogic {
public:
    explicit HitAiLogic(QAI& ai) : m_ai(ai) { }
    bool strikes(bool mayStrike); // One that reaches has begun. Else he only chooses what to come closer for.

    std::shared_ptr<Attack> ao, fao; // What he comes closer for: a blow from near, and one from afar. Null without.

private:
    bool reaches(const Attack&) const;
    void prefer(const Attacks& ready, const Attacks& always);

    QAI& m_ai;
};
