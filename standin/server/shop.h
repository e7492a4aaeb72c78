// The shop of the town.

#pragma once

#include "server/player.h"

#include <random>

namespace Shop {

void restock(Player&, std::mt19937&); // Lays out other goods.

} // namespace Shop
