// Chain lightning: it strikes one enemy and leaps on to others, weaker each time.

#pragma once

#include "Games/Fights/Actions/Fight_Action_SkillDefault.h"

class Fight_Action_Skill_Lighting final : public Fight_Action_SkillDefault {
public:
    void construct(Fight_Role* role);
    void destroyF() override;
    void resetF() override;
    void checkAtkF() override;
    Ref<List> onGetRandomTars(const Ref<List>& from) override; // The targets, the chosen one first.
    void onAtkTarF(Fight_Role*) override; // The next leap.
    void onAniEndF() override; // The fighter is back at his place. Lightning that has begun goes on.

    int indexTar = 0;
    Ref<List> arrTars = list();
    Ref<List> Arr_mcBall = list(), Arr_mcLine = list();

private:
    bool m_hasBegun = false;
};

template <>
Class& classOf<Fight_Action_Skill_Lighting>();
