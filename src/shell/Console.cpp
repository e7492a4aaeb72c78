#include "shell/Console.h"

#include <iostream>

std::function<void(std::string_view)> Console::onLine = [](std::string_view line) { std::cerr << line << '\n'; };

void Console::write(std::string_view line) { onLine(line); }
