// Rage that turns defence into strength, as long as it lasts.

#pragma once

#include "Games/Fights/Buffs/Fight_Buff.h"

class Fight_Buff_Skill1005_Crazy final : public Fight_Buff {
public:
    void construct(Fight_Role* holder, const Value& row);
    void onChangeValues(const Text& kind) override;
};

template <>
Class& classOf<Fight_Buff_Skill1005_Crazy>();
