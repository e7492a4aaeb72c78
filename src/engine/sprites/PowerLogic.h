// Charges a fighter's skill while its key is held.
//
// The skill's record: `time` (milliseconds until it is full), `act2` (what follows when the key is let go then),
// `gotoSkill` (the skill that begins by itself when it is full), `chargeTime` (how long it can be held full; then it
// ends as if the key were let go, or `gotoSkill` begins).

#pragma once

#include "display/animation_clock.h"

class BasicPerson;

class PowerLogic final : public Object, public Animated {
public:
    void construct(const Ref<BasicPerson>&);
    void start(const Value& skill);
    bool exec(); // The key is let go. True if the charge was full, and something follows.
    void stop();
    void dispose();
    void advanceTime(double) override;

    double bl = 0; // How full it is, up to 1.
    bool isPlay = false;

private:
    bool goOn();

    BasicPerson* m_person = nullptr;
    Value m_skill;
    double m_charged = 0; // Milliseconds
    double m_last = 0; // The engine's time at the last step.
};

template <>
Class& classOf<PowerLogic>();
