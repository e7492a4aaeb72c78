// The way out.

#pragma once

#include "Games/Fuben/Map/MAP_CompOne.h"

class MAP_CompOne_Door final : public MAP_CompOne {
public:
    // The callback gets where the party goes: 0 to the town, -1 nowhere.
    void onAskToLeaveF(const Function& onAnswer) const;
    bool onAct_standOn() override;
};

template <>
Class& classOf<MAP_CompOne_Door>();
