// A missile that a skill shoots: it flies to its target and strikes there.

#pragma once

#include "Games/Fights/Stage/Fight_Flying.h"

class Fight_FlyObject final : public Fight_Flying {
public:
    void construct(const Value& skill, Fight_Role* target);
    void enterF() override;

private:
    void arrive();

    Ref<Fight_Role> m_target;
    int endx = 0, endy = 0;
    double m_speedX = 0, m_speedY = 0;
};

template <>
Class& classOf<Fight_FlyObject>();
