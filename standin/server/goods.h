// Things that players own: made from the rows of the tables, and kept in bag and storage.

#pragma once

#include "server/player.h"

// Goods are named as rewards are: {"类型", "baseid", "数量", "品质"}.
namespace Goods {

// {"类型", "内容"}, as a bag holds it. Better equipment must be identified first.
Ref<Map> make(const Player&, const Value& goods);

// Money goes into the purse, fragments to the others, things into the bag or, with its name, the storage. Throws a
// Refusal when that is full.
void give(Player&, const Value& goods, const char* place = "背包");
int freeSlot(const Player&, const char* place);

// A piece that a hero wears from the start.
Value worn(const Player&, const Value& type, const Value& goods, const Value& role);

} // namespace Goods
