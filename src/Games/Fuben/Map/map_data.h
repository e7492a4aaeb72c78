// What a dungeon's map record says of its squares. The run has a copy of its own, which remembers what has happened:
// chests opened, monsters beaten.

#pragma once

#include "Games/Fuben/Map/Square.h"

namespace MapData {

void mend(const Value& map); // Puts right what would break the game, with a warning.

Value groundAt(const Value& map, const Square&); // These two give an id; null where there is nothing.
Value thingAt(const Value& map, const Square&);
Value resource(const Value& map, const char* layer, const Value& id); // With the layer's defaults; null without one.
Value componentAt(const Value& map, const Square&);
bool hasComponent(const Value& map, const Square&, const char* kind);

bool isGroundOpen(const Value& map, const Square&);
bool isBlocked(const Value& map, const Square&); // By a thing that stands there.
inline bool canStand(const Value& map, const Square& square)
{
    return isGroundOpen(map, square) && !isBlocked(map, square);
}
Ref<List> walkGrid(const Value& map); // Rows of 1, where one can stand, and 0.

} // namespace MapData
