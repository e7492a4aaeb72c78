// What a dungeon's map record says of its squares. The run has a copy of its own, which remembers what has happened:
// chests opened, monsters beaten.

#pragma once

#include "Games/Fuben/Map/Square.h"

namespace MapData {

void mend(const Value& map); // Puts right what would break the game, with a warning.

Value groundAt(const Value& map, const Square&); // The ground's id; null where there is nothing.
Value thingAt(const Value& map, const Square&); // The thing's id; null where there is nothing.
Value resource(const Value& map, const char* layer, const Value& id); // The layer's defaults apply; null without one.
Value componentAt(const Value& map, const Square&);
bool hasComponent(const Value& map, const Square&, const char* kind);

bool isGroundOpen(const Value& map, const Square&);
bool isBlocked(const Value& map, const Square&); // True: a thing that stands there blocks the square.
inline bool canStand(const Value& map, const Square& square)
{
    return isGroundOpen(map, square) && !isBlocked(map, square);
}
Ref<List> walkGrid(const Value& map); // Rows of 1, where one can stand, and 0.

} // namespace MapData
