// Equipment that nobody owns, as shops offer it.

#pragma once

#include "object/value.h"

// A model of that class, filled from a row of its table; of that quality alone when there is no row.
Ref<Object> createEquipment(const char* model, const Value& row, int bid, int rank);
