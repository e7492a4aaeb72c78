// Labels that a fighter plays one after the other: "重拳:300:速率1.5;轻拳". Each lasts until its end, or so many
// milliseconds, and may be so much faster. Those that his clip lacks are left out.

#pragma once

#include "object/text.h"

#include <vector>

class BasicPerson;

class PersonActs {
public:
    void gotoAndPlayAct(const Text& act);
    bool isInAct() const { return !m_steps.empty(); } // More will follow.
    bool isTimed() const { return m_timer != 0; } // What he does ends at its time.
    void nextAct();

protected:
    explicit PersonActs(BasicPerson& person) : m_person(person) { }
    void forgetActs();

private:
    void restoreSpeed();

    BasicPerson& m_person;
    std::vector<Text> m_steps; // The next one is the last.
    int m_timer = 0;
    double m_speed = 0; // His own time scale while a step has another; 0 without one.
};
