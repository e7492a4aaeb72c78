// The statue of a god, which blesses whoever walks up to it, once: then it is "死".

#pragma once

#include "Games/Fuben/Map/MAP_CompOne.h"

class MAP_CompOne_GodStatue final : public MAP_CompOne {
public:
    Text NowFlag() const { return flag("空闲"); }
    void onDead();
    bool onAct_beforeMove() override;

private:
    void start() override;
};

template <>
Class& classOf<MAP_CompOne_GodStatue>();
