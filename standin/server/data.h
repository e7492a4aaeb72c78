// The files of data/, built into the program.

#pragma once

#include "object/value.h"

namespace Data {

Ref<Map> newPlayer(); // What an account begins with.
Ref<Map> tables(); // What replaces the client's tables at each login, by their names.

} // namespace Data
