// What is sold for diamonds and for money.

#pragma once

#include "server/player.h"

namespace Mall {

Value find(const Value& goods); // The row in SData_Mall. Refused when there is none.
void deliver(Player&, const Value& row, int count);
void countSale(Player&, const Value& goods, int count); // Refused beyond its limit.
// A payment has arrived for goods of the mall, a month card or a pack.
void pay(Player&, const Value& goods, double now);

} // namespace Mall
