// What the role's record and the store of the server inside the program count and search alike.
//
// Money, points and counts are whole numbers, which stay at the largest or smallest that there is. If they went round
// there, a coin too many would take a fortune.

#pragma once

#include "object/list.h"

#include <algorithm>
#include <cmath>
#include <limits>

inline int wholeAmount(double number)
{
    using Limits = std::numeric_limits<int>;
    return std::isnan(number) ? 0 : static_cast<int>(std::clamp<double>(number, Limits::min(), Limits::max()));
}
inline int amountOf(const Value& value) { return wholeAmount(value.number()); } // 0 for what is missing.
inline int sumOf(int held, int change) { return wholeAmount(static_cast<double>(held) + change); }

// The last record whose `key` has that value, be it a number or its text. Null if there is none.
Value lastWith(const Ref<List>& records, const char* key, const Value& value);

bool addThing(const Ref<List>& things, const Value& itemId, int num); // Whether there was none of it.
void countFight(const Value& fights, const Value& sceneid, bool isWin); // By scene: { winNum, loseNum }
