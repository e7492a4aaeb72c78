// One area that a skill can strike, with a marker on each fighter in it. Areas share the marker of a slot.

#pragma once

#include "Games/Fights/Actions/Fight_Action_SkillDefault.h"
#include "Games/Fights/Fight_Role.h"

class Fight_selectTarMc final : public Object {
public:
    void construct(const Ref<List>& slots, int camp, Fight_Action_SkillDefault* skill);
    static void clearF();

    static inline Ref<List> ArrMc = list(); // Markers by slot.
    int firstTar = -1; // The slot of the first fighter, even if he has fallen.
    int firstSlot = -1; // The area's first slot, whoever stands there.
    Ref<List> tars = list(); // The fighters in the area who live.

private:
    static void mark(const Fight_Role&, bool isAttack);
};

template <>
Class& classOf<Fight_selectTarMc>();
