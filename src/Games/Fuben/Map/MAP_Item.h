// A thing on the map, with what it can do.

#pragma once

#include "Games/Fuben/Map/MAP_Tile.h"

class MAP_CompOne;
class MAP_Square;

class MAP_Item final : public MAP_Tile {
public:
    MAP_Item();
    ~MAP_Item() override;
    void dispose() override;

    bool isBlocked() const; // Nobody can step there.
    void addComponent(const Value& info); // The map's entry, which keeps what happens to it.

    int renderIndex = 1000; // What lies above what within a row.
    Ref<MAP_Square> map; // Null once it is gone.
    Ref<MAP_CompOne> comp;
};

template <>
Class& classOf<MAP_Item>();
