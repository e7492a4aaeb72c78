// The points at which an account's road can begin.

#pragma once

#include "server/player.h"

namespace Starts {

void furnish(Player&, const std::string& point, int uid); // Throws for an unknown point.

} // namespace Starts
