#include "script/DebugLog.h"

#include <iostream>

std::function<void(std::string_view)> DebugLog::onLine = [](std::string_view line) { std::cerr << line << '\n'; };

void DebugLog::write(std::string_view line) { onLine(line); }
