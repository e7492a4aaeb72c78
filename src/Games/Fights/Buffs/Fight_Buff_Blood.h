// A bleeding wound: life lost at each turn, by the blow that made it. Heroes take it along out of the fight.

#pragma once

#include "Games/Fights/Buffs/Fight_Buff.h"

class Fight_Buff_Blood final : public Fight_Buff {
public:
    void construct(Fight_Role* holder, const Value& row, Fight_Role* from = nullptr, const Value& info = nullptr);
    bool checkCanCreat(const Value& info) override;
    Value getSaveDic() const; // {"ID", "time", "hp", "name"}

private:
    int m_loss = 0; // The life lost in a turn.
};

template <>
Class& classOf<Fight_Buff_Blood>();
