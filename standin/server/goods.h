// Things that players own: made from the rows of the tables, and kept in bag and storage.

#pragma once

#include "server/player.h"

#include <random>

// Goods are named as rewards are: {"类型", "baseid", "数量", "品质"}.
namespace Goods {

// {"类型", "内容"}, as a bag holds it. Better equipment hides what it gives besides until it is identified.
Ref<Map> make(const Player&, const Value& goods);
void identify(const Value& thing);
Value shown(const Player&, const Value& goods); // Shows goods as replies do: equipment with all it has under "属性".
bool isEquipment(const Value& type);

// "随机武器" and "随机防具" become a piece for heroes of that level, everything else stays what it is.
Value draw(std::mt19937&, const Value& goods, int level);
Ref<List> roll(std::mt19937&, const Value& chances, int level); // Picks from a list by each entry's "几率".

// Money goes into the purse, fragments to the others, things into the bag or, with its name, the storage. Throws a
// Refusal when that is full.
void give(Player&, const Value& goods, const char* place = "背包");
Ref<List> giveWhatFits(Player&, const Ref<List>& goods); // Returns the rest.
int freeSlot(const Player&, const char* place);

void pay(Player&, const Value& currency, double price); // "金币" or "钻石". Refused when there is too little.
int count(const Player&, int item); // The number of such items in the bag.
void use(Player&, int item, int count = 1); // Refused when there are too few.
void takeFrom(Player&, const char* place, const Value& slot, int count); // The things must be there.
// Moves things from the bag to the storage or back.
void move(Player&, const char* from, const char* to, const Value& slot, int count);
void tidy(Player&, const char* place); // Puts stacks of the same together and sorts everything.
void addPage(Player&, const char* place); // Adds a page for its price.
Value slotOf(const Player&, const Value& id); // The slot of an item in the bag. Refused when it is not there.
// Takes goods out of the bag and the purse again, as far as they are still there and nobody wears them.
void takeBack(Player&, const Value& goods);

} // namespace Goods
