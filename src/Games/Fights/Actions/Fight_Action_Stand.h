// Resting. Whoever should have died while he acted dies when he is back at his place.

#pragma once

#include "Games/Fights/Actions/Fight_ActionDefault.h"

class Fight_Action_Stand final : public Fight_ActionDefault {
public:
    void resetF() override;
    void enterF() override;
};

template <>
Class& classOf<Fight_Action_Stand>();
