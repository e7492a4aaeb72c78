// Values as flat texts: "dict&int&1&utf&type&utf&写存储". Tables, the launcher and the phone exchange them so.

#pragma once

#include "object/value.h"

enum class TrueIf { One, NotZero }; // What a truth value has to be: "1" in tables, anything but "0" elsewhere.

// Null without at least a kind and what follows it. What is missing at the end, or of an unknown kind, is undefined.
// `isEscaped`: texts have "$" or "＆" in place of "&".
Value readTextRecord(const Text&, bool isEscaped, TrueIf = TrueIf::One);
// Texts get "$" for "&" and "\n" for a line break. `hasTextKeys`: keys that are numbers become texts.
Text writeTextRecord(const Value&, bool hasTextKeys = false);
