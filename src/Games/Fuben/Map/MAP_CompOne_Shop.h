// A merchant, who is there in some runs.

#pragma once

#include "Games/Fuben/Map/MAP_CompOne.h"

class MAP_CompOne_Shop final : public MAP_CompOne {
public:
    bool canBeControllAway() const override { return isOpen; }
    void onControll_away() override;

    bool isOpen = false;

private:
    void start() override;
};

template <>
Class& classOf<MAP_CompOne_Shop>();
