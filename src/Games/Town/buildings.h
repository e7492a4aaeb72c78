// What the town's buildings open, and how far the player must have explored the world for it.

#pragma once

#include "object/text.h"

#include <span>

struct Building {
    const char* btn; // In the picture of the town.
    const char* feature;
    const char* window; // Null: the mail, which has its own.
    bool wantsRecord = false; // Whether the window takes a record with its callback.
};

std::span<const Building> buildings();
int missingLevel(const Text& feature); // That the player still has to reach; 0 when it is open.
