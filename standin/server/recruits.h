// Heroes who join the player.

#pragma once

#include "server/player.h"

#include <random>

namespace Recruits {

int join(Player&, std::mt19937&, int baseid); // The new hero's number. Refused when there is no bed left.
int drawKind(std::mt19937&, const Value& weights); // A hero of a quality that is drawn by weight.

} // namespace Recruits
