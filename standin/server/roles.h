// Heroes: what their job, quality, stars and level make of them.

#pragma once

#include "object/map.h"

namespace Roles {

constexpr int mainRole = 859; // Whose last digit is no quality.

// As he is hired: he knows the first skills of his job and wears nothing.
Ref<Map> make(int id, int baseid, int level);
void refresh(Map& role); // After a new level, star or quality.

} // namespace Roles
