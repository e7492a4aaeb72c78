// What heroes wear. A worn piece stays in the bag, under its hero's number, and stands with the hero as well.

#pragma once

#include "server/player.h"

namespace Equipment {

void wear(Player&, const Value& role, const Value& slot); // The piece in that slot of the bag. It must fit.
void takeOff(Player&, const Value& role, const Value& piece);
void takeAllOff(Player&, const Value& role);
bool fits(const Value& piece, const Value& role);

} // namespace Equipment
