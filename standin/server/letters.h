// Mail from the people of the world.

#pragma once

#include "server/player.h"

namespace Letters {

// {"标题", "内容", "发件人", "附件"}. The client hears of it before the reply.
void send(Player&, const Value& letter, double now);
void date(const Value& letter, double now); // Sent now, and valid for a month.

// Puts the goods into the bag. What finds no room there comes with the letter.
void deliver(Player&, const Ref<List>& goods, const Value& letter, double now);

} // namespace Letters
