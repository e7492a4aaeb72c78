// What the town's buildings open, and how far the player must have explored the world for it.

#pragma once

#include "object/text.h"

#include <span>

struct Building {
    const char* btn; // The button in the town's picture.
    const char* feature;
    const char* window; // Null: the mail, which has its own.
    bool wantsRecord = false; // Whether the window takes a record with its callback.
};

std::span<const Building> buildings();
int missingLevel(const Text& feature); // The level that the player still has to reach; 0 when it is open.
