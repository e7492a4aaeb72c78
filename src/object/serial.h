// The one binary form of values: version table, stored overrides, local stores, engine libraries, deep copies.

#pragma once

#include "object/value.h"

// Shared lists, maps and objects stay shared. An object becomes a record of its fields, a function null.
std::string serialize(const Value&);
Value deserialize(std::string_view bytes); // Throws an Error on anything that serialize() did not write.

Value deepCopy(const Value&); // The same rules without the detour through bytes.
