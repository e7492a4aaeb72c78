// What somebody leaves when he is beaten. A table of drops is a list of { pid, num, snum, rnum }: `pid` is what this
// row gives, if it gives anything, `num` how many, `snum` its weight. The first `rnum` says how many rows are drawn.

#pragma once

#include "object/list.h"

Value drawDrops(const Value& table); // The rows that give something, or null.
