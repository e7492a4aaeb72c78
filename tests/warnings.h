// A test fails on each warning of the game that it did not announce.

#pragma once

#include <string>

void expectWarning(const std::string& part); // Warnings with these words may come from now to the test's end.
