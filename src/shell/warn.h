// Says that something is wrong which the game can live with: data that are damaged or lack something, a refused file.
// A test fails on a warning that it does not expect. What merely happens goes to Config::Log, or to Console::write
// where nobody but a developer at his desk reads it.

#pragma once

#include "object/value.h"

void warn(Arguments pieces);
