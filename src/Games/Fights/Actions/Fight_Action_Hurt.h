// Flinching, and for the last time falling.

#pragma once

#include "Games/Fights/Actions/Fight_ActionDefault.h"

class Fight_Action_Hurt final : public Fight_ActionDefault {
public:
    void resetF() override;
    void enterF() override;
};

template <>
Class& classOf<Fight_Action_Hurt>();
