// Sign-in, packs, month card and paid days. The client knows them as "活动".

#pragma once

#include "server/player.h"

namespace Activities {

void claimDay(Player&);
void sell(Player&, const Value& pack, double now); // Gives the pack. Refused when sold out or out of its time.
void addMonth(Player&, const Value& card, double now);
void countPayment(Player&);
void beginDay(Player&, double now);

} // namespace Activities
