#include "object/console.h"

#include "object/statics.h"

#include <iostream>

std::function<void(std::string_view)> Console::onLine = [](std::string_view line) { std::cerr << line << '\n'; };
std::function<void(std::string_view)> Console::onWarning = [](std::string_view) { };
static const Statics statics(Lifetime::Run, Console::onLine);

void Console::write(std::string_view line) { onLine(line); }
