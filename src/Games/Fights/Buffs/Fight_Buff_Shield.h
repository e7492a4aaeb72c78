// Takes damage in its holder's place until it is used up.

#pragma once

#include "Games/Fights/Buffs/Fight_Buff.h"

class Fight_Buff_Shield final : public Fight_Buff {
public:
    void construct(Fight_Role* holder, const Value& row, Fight_Role* from = nullptr);
    void onSuperpose(Fight_Buff* held) override; // Makes that one stronger.
    void onEffectF(const Key& key, const Value& info) override;

    int Num = 0; // The damage that the shield still takes.
};

template <>
Class& classOf<Fight_Buff_Shield>();
