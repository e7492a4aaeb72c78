// JSON in and out. Objects keep the order of their keys.

#pragma once

#include "object/value.h"

Value parseJson(std::string_view json); // Throws an Error that says what is wrong.
std::string writeJson(const Value&); // What JSON has no word for is null; an undefined entry is left out.
