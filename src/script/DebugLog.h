// What scripts and their runtime tell whoever writes them.

#pragma once

#include <functional>
#include <string_view>

namespace DebugLog {

void write(std::string_view line);

// Where the lines go: to standard error, unless somebody reads them.
extern std::function<void(std::string_view line)> onLine;

} // namespace DebugLog
