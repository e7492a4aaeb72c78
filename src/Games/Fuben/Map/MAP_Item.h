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

    bool isBlocked() const; // True: nobody can step there.
    void addComponent(const Value& info); // The map's entry, which keeps what happens to it.

    int renderIndex = 1000; // The order in which things of a row lie above each other.
    Ref<MAP_Square> map; // The map; null once the thing is gone.
    Ref<MAP_CompOne> comp;
};

template <>
Class& classOf<MAP_Item>();
