// The libraries with the figures of heroes and monsters, by their kind.

#pragma once

#include "object/value.h"

Text figureLibrary(int kind); // "Role811"
Value figureSource(int kind); // What an asset set loads for it: a skeleton, or an atlas library.
