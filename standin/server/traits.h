// Habits of heroes, good ones and bad ones. The last digit of a trait's number is its level.

#pragma once

#include "server/player.h"

#include <random>

namespace Traits {

Value draw(
    const Value& role, std::mt19937&, const char* side, int level); // A trait that he lacks; absent when there is none.
// The new trait replaces one of its kind or, when he has no room left, one that is not locked. Refused when all are.
void add(Player&, const Value& role, const Value& trait);
bool hasRoom(const Value& role, const char* side);

} // namespace Traits
