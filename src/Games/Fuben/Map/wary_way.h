// The cheapest way over a grid on which some squares are better avoided.
//
//     const Ref<List> way = waryWay(start, goal, [&](const Square& square) { return isTrap(square) ? 7 : 1; });

#pragma once

#include "Games/Fuben/Map/Square.h"
#include "object/list.h"

#include <functional>

// `priceOf` tells what a step onto a square costs, at least 1, and 0 where nobody can walk. The way consists of
// [row, column] from the start to the goal, turns as seldom as it can for the price, and is empty when there is none.
Ref<List> waryWay(const Square& start, const Square& goal, const std::function<int(const Square&)>& priceOf);
