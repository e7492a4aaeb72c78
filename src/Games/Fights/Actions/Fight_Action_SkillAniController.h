// The steps of a skill: up to the target, the blow at the frames that the skill names, and back. Without a figure each
// takes no time.

#pragma once

#include "object/class.h"

#include <set>

class Fight_Action_SkillDefault;
class Fight_Role;

class Fight_Action_SkillAniController final : public Object {
public:
    void construct(Fight_Action_SkillDefault* skill);
    void destroyF();

    void resetF();
    void enterF();
    void onEndByFource(); // The fighter is dying: back without further blows, once those under way have landed.

private:
    enum class Step { None, 接近, 动作, 退回, 结束 };

    void next();
    void approach();
    void act();
    void goBack();
    void finish();
    void walkTo(double x, double z, const char* clip);
    void walk();
    void playAct();
    void strike(int from, int to); // The frames in between that have not struck yet.
    void strikeWithoutFigure();
    bool isCut() const;

    Fight_Action_SkillDefault* m_skill = nullptr;
    Fight_Role* m_role = nullptr;
    Step m_step = Step::None;
    bool m_isEnding = false;
    int m_startX = 0, m_startZ = 0, m_endX = 0, m_endZ = 0;
    double m_speedX = 0, m_speedZ = 0;
    std::set<int> m_struck, m_sounded; // Frames
};

template <>
Class& classOf<Fight_Action_SkillAniController>();
