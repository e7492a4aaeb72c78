// Gives its holder magic points at the moments that its row names.

#pragma once

#include "Games/Fights/Buffs/Fight_Buff.h"

class Fight_Buff_Magic final : public Fight_Buff {
public:
    void construct(Fight_Role* holder, const Value& row);
    void onRoundF() override { } // The buff never ends.
    void checkF(const Key& key, const Value& info) override;
};

template <>
Class& classOf<Fight_Buff_Magic>();
