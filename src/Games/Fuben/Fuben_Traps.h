// Traps, and what goes on hurting the party while it walks.

#pragma once

#include "Games/Fuben/Fuben_Duty.h"

class Fuben_Traps final : public Fuben_Duty {
public:
    void onTrapActF(const Ref<MAP_Item>&); // Called when the party stands on a trap.
    void onTrapBreakF(const Ref<MAP_Item>&); // Called when the party wants to disarm a trap.
    void onTrapEndF() const;
    void onMoveOneGrip();

    int countMove = 0; // Steps since the last tick.

private:
    void start() override;
    void onReply(const Value& reply);
    void onSprung(const Value& reply);
    void teach();

    bool m_isFirst = false; // The player sees what came of his first trap; a lesson follows.
};

template <>
Class& classOf<Fuben_Traps>();
