// Lines that a person writes, with history and completion where libedit is there.

#pragma once

#include <optional>
#include <string>
#include <vector>

// Every way to go on with the word that was begun.
using Complete = std::vector<std::string> (*)(const std::string& start);

std::optional<std::string> readLine(const char* prompt, Complete); // Nothing at the end of the input.
