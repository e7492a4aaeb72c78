// Lines for whoever develops the game.

#pragma once

#include <functional>
#include <string_view>

namespace Console {

void write(std::string_view line);

// The receiver of the lines: standard error, unless a test reads them.
extern std::function<void(std::string_view line)> onLine;
extern std::function<void(std::string_view line)> onWarning; // Hears warnings besides; tests fail on them.

} // namespace Console
