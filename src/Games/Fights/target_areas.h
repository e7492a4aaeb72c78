// The slots that a skill reaches. A side has one in front (1), three in the middle (2 to 4) and three at the
// back (5 to 7); 1, 3 and 6 stand behind each other, as do 2 and 5, and 4 and 7.

#pragma once

#include "object/list.h"

#include <functional>
#include <vector>

using Slots = std::vector<int>;

namespace areas {

enum class Row { Front, Middle, Back };
Row rowOf(int slot);
Slots slotsOf(Row);
Ref<List> listOf(const Slots&); // The slots as scripts have them.

Slots nearestFirst(bool isAttack, int userSlot); // The order in which a skill looks for somebody.
Slots middleFirst(int userSlot, const Slots& front, const Slots& middle, const Slots& back);

struct Question {
    Key kind; // A kind of area in SData_Skills, such as "横线".
    int userSlot;
    int nearest; // The first living one in the skill's order.
    std::function<Slots()> back, middle; // The rows as they count now.
    std::function<int()> nearestFromMiddle; // The first slot by `middleFirst` with a living fighter.
    std::function<int()> mostBadBuffs; // 0 for nobody.
};
// What the skill can strike, one area after another: chosen by itself a single one, else all that the player may
// choose from. Nothing for a kind that the way of choosing does not know.
std::vector<Slots> automatic(const Question&);
std::vector<Slots> byHand(const Question&);

} // namespace areas
