// Who sits where in the first formation. Its record names every seat: an empty one holds -1, or the client would keep
// whom it showed there.

#pragma once

#include "server/player.h"

namespace Formation {

void set(Player&, const Value& seats); // `seats`: those that change. Refused when the party could not fight so.
void leave(Player&, const Value& role);

} // namespace Formation
