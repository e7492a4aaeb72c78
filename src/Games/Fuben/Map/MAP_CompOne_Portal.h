// A portal. A single one takes whoever steps on it; one with a partner is tapped, and both must be woken first.

#pragma once

#include "Games/Fuben/Map/MAP_CompOne.h"

class MAP_CompOne_Portal final : public MAP_CompOne {
public:
    Text NowFlag() const { return flag(isDoubleDoor() ? "关" : "开"); }
    void NowFlag(const Text&); // "开" or "关"
    bool isDoubleDoor() const;
    bool isTarDoorAct() const; // False: the partner sleeps.
    // Plays it. The callback gets false when the partner sleeps, which it tells the player itself.
    void onAnimateF(const Function& onEnd);

    bool onAct_standOn() override;
    bool canBeControllAway() const override { return isDoubleDoor(); }
    void onControll_away() override;

private:
    void start() override;
    Value partner() const; // The partner's entry of the map, if it is a portal.
};

template <>
Class& classOf<MAP_CompOne_Portal>();
