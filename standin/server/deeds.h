// What players have done, as tasks and achievements count it.

#pragma once

#include "server/player.h"

namespace Deeds {

// "通关" of a mission, "击败" of a monster, "招募", "开箱", "学习", "镶嵌".
void tell(Player&, const char* deed, const Value& what = {}, int count = 1);
void beginTask(Player&, const Value& id); // It may be finished already.

} // namespace Deeds
