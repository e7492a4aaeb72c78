// The things that beaten monsters left for the party to pick from.

#pragma once

#include "Games/Fuben/Map/MAP_Event.h"

class MAP_EventPicks final : public MAP_Event {
public:
    void setInfo(const Value& info) override; // Asks at once to be picked up, the first time.
    void Flag(const Value&) override; // "关" ends it.
    using MAP_Event::Flag;

    void onShowMC() override;
    bool canBeControllAway() const override { return Flag() != Value("关"); }
    void onControll_away() override;
};

template <>
Class& classOf<MAP_EventPicks>();
