// Every fighter has it: each attack without a critical hit makes the next one likelier, and each hit that he takes
// makes him dodge better, until it happens.

#pragma once

#include "Games/Fights/Buffs/Fight_Buff.h"

class Fight_Buff_TempAdd final : public Fight_Buff {
public:
    void construct(Fight_Role* holder, const Value& row);
    void checkF(const Key& key, const Value& info) override;

private:
    void build(const Key& name, const Key& from, bool happened);
};

template <>
Class& classOf<Fight_Buff_TempAdd>();
