// The files of data/, built into the program.

#pragma once

#include "object/value.h"

#include <optional>

namespace Data {

Ref<Map> newPlayer(); // What an account begins with.
std::optional<std::string> page(std::string_view path); // "/privacy.html"
Ref<Map> tables(); // What replaces the client's tables at each login, by their names.

} // namespace Data
