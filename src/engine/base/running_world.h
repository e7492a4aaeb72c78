// The engine's world that was made last, or absent, as in all of the game. What stands below it in the engine, and
// scripts, reach it by the names of its members.

#pragma once

#include "object/value.h"

extern Value runningWorld;
