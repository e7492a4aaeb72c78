// Traps, and what goes on hurting the party while it walks.

#pragma once

#include "Games/Fuben/Fuben_Duty.h"

class Fuben_Traps final : public Fuben_Duty {
public:
    void onTrapActF(const Ref<MAP_Item>&); // The party stands on it.
    void onTrapBreakF(const Ref<MAP_Item>&); // It wants to disarm it.
    void onTrapEndF() const;
    void onMoveOneGrip();

    int countMove = 0; // Steps since the last tick.

private:
    void start() override;
    void onReply(const Value& reply);
    void onSprung(const Value& reply);
};

template <>
Class& classOf<Fuben_Traps>();
