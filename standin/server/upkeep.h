// What changes by itself as time goes by.

#pragma once

#include "server/player.h"

namespace Upkeep {

void refresh(Player&, double now);
void tire(Player&, double stamina, double now); // Refused when there is too little.

} // namespace Upkeep
