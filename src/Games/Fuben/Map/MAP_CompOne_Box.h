// A chest, "关" or "开". It is opened from the next square.

#pragma once

#include "Games/Fuben/Map/MAP_CompOne.h"

class MAP_CompOne_Box final : public MAP_CompOne {
public:
    Text NowFlag() const { return flag("关"); }
    void onOpenF(const Function& onOpened); // Plays the opening.
    void onOpenEndF(const Ref<List>& left); // The chest closes again over what is left in it.

    bool canBeControllAway() const override { return NowFlag() == "关"; }
    void onControll_away() override;

private:
    void start() override;
};

template <>
Class& classOf<MAP_CompOne_Box>();
