// Texts as parts of an address.

#pragma once

#include "object/text.h"

inline constexpr std::string_view reservedInUri = ";/?:@&=+$,#"; // What gives an address its structure.

Text encodeUri(const Text&, std::string_view kept = ""); // `kept`: marks that stay as they are.
Text decodeUri(const Text&, std::string_view kept = ""); // Throws an Error on a code that is none.
