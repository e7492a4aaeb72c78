// A test fails on each warning of the game that it did not announce.

#pragma once

#include <string>

void expectWarning(const std::string& part); // From now to the test's end one with these words may come, or several.
