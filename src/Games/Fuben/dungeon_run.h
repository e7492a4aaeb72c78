// How a run through a dungeon begins, or is taken up where the player left it. What a run remembers stands in
// ViewClass_Fuben's static fields.

#pragma once

#include "Games/Fuben/Map/Square.h"

class RoleModel;

namespace DungeonRun {

void begin(int mission); // The run's own copy of the map, with what has happened on it already.
Square start(); // The square where the party enters.
// The player's first formation, with the state that each hero brings along. Null without a formation, or without the
// main hero in it.
Ref<RoleModel> gatherParty();
Ref<RoleModel> mainHero(); // The party's main hero; null without one.
Value record(int mission); // The player's record of the mission; made when he was never there.

} // namespace DungeonRun
