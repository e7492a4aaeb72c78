// An enemy runs away, which is his turn.

#pragma once

#include "Games/Fights/Actions/Fight_ActionDefault.h"

class Fight_Action_Escape final : public Fight_ActionDefault {
public:
    void enterF() override;
};

template <>
Class& classOf<Fight_Action_Escape>();
