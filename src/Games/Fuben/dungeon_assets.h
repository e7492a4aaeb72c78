// The assets that a dungeon and its fights must load, as entries for MySourceManagerOne.

#pragma once

#include "object/list.h"

Text dungeonMusic(int mission);
Ref<List> dungeonAssets(int mission, const Text& music);
void addFightAssets(const Ref<List>& entries, int mission); // Adds those of the party and the mission's monsters.
