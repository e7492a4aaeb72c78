// Where an account's road begins.

#pragma once

#include "server/player.h"

namespace Starts {

void furnish(Player&, const std::string& point, int uid); // Throws for an unknown one.

} // namespace Starts
