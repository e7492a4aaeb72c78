// A band of monsters, of which one sees the leader. It attacks whoever comes to a square beside it.

#pragma once

#include "Games/Fuben/Map/MAP_Event.h"

class MAP_EventEnemy final : public MAP_Event {
public:
    int FightID() const { return getValue("EID").integer(); }

    void onShowMC() override;
    bool onAct_near() override;
};

template <>
Class& classOf<MAP_EventEnemy>();
