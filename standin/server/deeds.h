// What players have done, as tasks and achievements count it.

#pragma once

#include "server/player.h"

namespace Deeds {

// "通关" of a mission, "击败" of a monster, "布阵" of a party of that size; "招募", "开箱", "学习" and what else
// rules/deeds.json names only count.
void tell(Player&, const char* deed, const Value& what = {}, int count = 1);
void beginTask(Player&, const Value& id); // The task may be finished already.
void catchUp(Player&); // Whoever begins later has done what led to the missions that he passed.

} // namespace Deeds
