// How a run through a dungeon begins, or is taken up where the player left it. What a run remembers stands in
// ViewClass_Fuben's static fields.

#pragma once

#include "Games/Fuben/Map/Square.h"

class RoleModel;

namespace DungeonRun {

void begin(int mission); // The run's own copy of the map, with what has happened on it already.
Square start(); // Where the party enters.
// The player's first formation, with the state that each hero brings along. Null without a formation, or without the
// main hero in it.
Ref<RoleModel> gatherParty();
Ref<RoleModel> mainHero(); // Of the party; null without one.
Value record(int mission); // What the player knows of the mission; made when he was never there.

} // namespace DungeonRun
