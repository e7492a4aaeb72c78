// The dungeons and their missions, as far as this player has come.

#pragma once

#include "object/value.h"

#include <vector>

namespace Missions {

std::vector<int> of(int dungeon); // The missions in the order of their ids; none for an unknown dungeon.
Value row(int dungeon, int mission); // The mission's row in the table.
int lockOf(const Value& row); // How far the player must have explored for it, if he has not; else 0.
int dungeonLock(int dungeon);
bool isNew(int mission, const Value& row); // The mission is open, and was never cleared.

} // namespace Missions
