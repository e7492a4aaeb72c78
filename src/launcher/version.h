// The version of the program that the player installed, and so of the main module in its package.

#pragma once

inline constexpr double packagedVersion = 5.1;
