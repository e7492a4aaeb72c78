// A taunt: attacks that include its holder strike him alone, and end there.

#pragma once

#include "Games/Fights/Buffs/Fight_Buff.h"

class Fight_Buff_Skill105_BeGoodMan final : public Fight_Buff {
public:
    void construct(Fight_Role* holder, const Value& row, Fight_Role* from = nullptr, const Value& info = nullptr);
    void checkF(const Key& key, const Value& info) override;
};

template <>
Class& classOf<Fight_Buff_Skill105_BeGoodMan>();
