// Takes a fighter to the other line of the floor. On the way he can't be struck, interrupted or pushed.

#pragma once

#include "object/class.h"

class QGameSprite;

class JumpLineLogic final : public Object {
public:
    static inline double jumpTargetScale = 0.85; // How large those look who stand far.

    void construct(const Ref<QGameSprite>& person);
    void jump(int type = 0); // 0: in the label that plays. Otherwise he walks, runs or flies over, and slower.

private:
    void showWay();
    void arrive(int line);

    QGameSprite* m_person = nullptr;
    bool m_isCrossing = false;
    bool m_wasPushed = false;
};

template <>
Class& classOf<JumpLineLogic>();
