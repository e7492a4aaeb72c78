// Equipment that passes a buff on to whom its bearer hits. The piece tells which, and how likely.

#pragma once

#include "Games/Fights/Buffs/Fight_Buff.h"

class Fight_Buff_GetOthBuff final : public Fight_Buff {
public:
    void construct(Fight_Role* holder, const Value& row);
    void checkF(const Key& key, const Value& info) override;

    int BuffID = 0;
    double 概率 = 0;
    int 持续回合 = 0;
};

template <>
Class& classOf<Fight_Buff_GetOthBuff>();
