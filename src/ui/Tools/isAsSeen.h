// The server may change goods and prices while the player looks at them. He pays for what he saw: false, with a notice,
// where it is something else now.

#pragma once

#include "object/value.h"

bool isAsSeen(const Value& seen, const Value& now, const Text& what = "商品"); // `what`: the notice's word for it.
