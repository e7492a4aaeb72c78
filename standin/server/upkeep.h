// What changes by itself as time goes by.

#pragma once

#include "server/player.h"

#include <random>

namespace Upkeep {

void refresh(Player&, std::mt19937&, double now); // Stamina, and what each day brings.
void countTickets(Player&); // The tavern has its own count of what lies in the bag.
void tire(Player&, double stamina, double now); // Refused when there is too little.

} // namespace Upkeep
