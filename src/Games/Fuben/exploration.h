// How much of a mission the player has explored. The server keeps it, as do the HUD and the town: "room", "hide",
// "enemy" and "box" have an entry for each square, true once it is done.

#pragma once

#include "Games/Fuben/Map/Square.h"

namespace Exploration {

void begin(int mission); // Completes it for the map, and sends it.
void complete(const Value& state, const Value& map);
void done(int mission, const char* kind, const Square&); // Sends it, unless it was done before.
double degree(const Value& mission); // 0 to 1, of the player's record.
Text percent(double degree); // "57%"
Value searched(); // The finds of the search for hidden things in this run, by square.

} // namespace Exploration
