// A threshold: who crosses it has explored the room behind it.

#pragma once

#include "Games/Fuben/Map/MAP_CompOne.h"

class MAP_CompOne_Room final : public MAP_CompOne {
public:
    Text NowFlag() const { return flag("空闲"); }
    bool onAct_standOn() override; // Nobody stops there.
};

template <>
Class& classOf<MAP_CompOne_Room>();
