// The effect of a skill on a target, or in the middle of a side on all of them. It strikes at frames of its own.

#pragma once

#include "Games/Fights/Stage/Fight_Flying.h"

class Fight_SkillAni final : public Fight_Flying {
public:
    void construct(const Value& skill, const Value& target); // A fighter, or a list of them.
    void dispose() override;
    void enterF() override;

private:
    void narrowByTaunt();
    void showBehind(int camp);
    void strike();
    void finish();

    Ref<List> m_targets;
    Ref<MyMC> m_behind;
};

template <>
Class& classOf<Fight_SkillAni>();
