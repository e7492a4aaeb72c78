// What shops and merchants lay out: numbered goods, each with its stock and its price.

#pragma once

#include "server/player.h"

#include <random>

namespace Offers {

// Picks by weight, each row at most once, those that the player has come far enough for.
Ref<Map> pick(const Player&, std::mt19937&, const Value& rows, int count);
// Pays, and gives the goods. Returns the record with what is left.
Value buy(Player&, const Value& offers, const Value& id, const Value& count);

} // namespace Offers
