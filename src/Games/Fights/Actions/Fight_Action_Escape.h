// An enemy runs away, which is his turn.

#pragma once

#include "Games/Fights/Actions/Fight_ActionDefault.h"

class Fight_Action_Escape final : public Fight_ActionDefault {
public:
    void enterF() override;
    bool canDead() override { return false; } // He is gone at the end of his turn, which only this action brings.
};

template <>
Class& classOf<Fight_Action_Escape>();
