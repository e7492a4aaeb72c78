// Heroes: what their job, quality, stars and level make of them, and how they fare.

#pragma once

#include "server/player.h"

#include <random>

namespace Roles {

constexpr int mainRole = 859; // The main hero, whose last digit is no quality.

// Makes a hero as he is hired: he knows the first skills of his job and wears nothing.
Ref<Map> make(int id, int baseid, int level);
void refresh(Map& role); // Called after a new level, star or quality.

Value find(const Player&, const Value& id); // Refused when there is no such hero.
Value main(const Player&);
std::vector<Value> party(const Player&); // The heroes of the first formation.
// The party's chance to find or disarm something, "解锁隐藏" or "陷阱解除", in percent: what the client shows.
double chance(const Player&, const char* value);
int nextID(const Player&);
void dismiss(Player&, const Value& role, double now); // What he wore stays in the bag, and his gems come back.

void change(Player&, const Value& role, Pairs details); // `details`: what is new of him.
int gain(Player&, const Value& role, double experience); // The levels that it brings.
double progress(const Value& role); // The part of the next level that he has.

// One of the hero's values, with all that he wears, carries, has learnt and is.
double value(const Value& role, const char* name);

// The hero's life in a run. An empty state is full.
double fullLife(const Value& role);
double life(const Value& role);
void setLife(Player&, const Value& role, double life); // Keeps it within its limits.
void hearState(
    const Player&, const Value& id, const Value& state); // The client has reckoned `state`, and so knows it already.

} // namespace Roles
