// The things hidden beside the party, and the statues of gods.

#pragma once

#include "Games/Fuben/Fuben_Duty.h"

class Fuben_Secrets final : public Fuben_Duty {
public:
    void onWantUnlockF(); // Searches the squares around the party.
    void onStatueActF(const Ref<MAP_Item>&);

private:
    void start() override;
    void netUnlockF(const Value& reply);
    void onBlessings(const Value& reply);
    void onBlessed(bool isSpent);

    std::vector<Square> m_searched;
};

template <>
Class& classOf<Fuben_Secrets>();
