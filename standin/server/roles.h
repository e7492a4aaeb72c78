// Heroes: what their job, quality, stars and level make of them, and how they fare.

#pragma once

#include "server/player.h"

#include <random>

namespace Roles {

constexpr int mainRole = 859; // Whose last digit is no quality.

// As he is hired: he knows the first skills of his job and wears nothing.
Ref<Map> make(int id, int baseid, int level);
void refresh(Map& role); // After a new level, star or quality.

Value find(const Player&, const Value& id); // Refused when there is none.
Value main(const Player&);
std::vector<Value> party(const Player&); // Those of the first formation.
double partySum(const Player&, const char* value); // Such as "解锁隐藏", in percent.
int nextID(const Player&);
void dismiss(Player&, const Value& role); // What he wore stays in the bag.

void change(Player&, const Value& role, Pairs details); // What is new of him.
int gain(Player&, const Value& role, double experience); // The levels that it brings.
double progress(const Value& role); // The part of the next level that he has.

// One of his values, with all that he wears, carries, has learnt and is.
double value(const Value& role, const char* name);

// His life in a run. An empty state is full.
double fullLife(const Value& role);
double life(const Value& role);
void setLife(Player&, const Value& role, double life); // Within its limits.
void hearState(
    const Player&, const Value& id, const Value& state); // As the client reckons it, and so knows it already.

} // namespace Roles
