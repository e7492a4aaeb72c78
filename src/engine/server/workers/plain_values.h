// Values on their way to another thread, and back.

#pragma once

#include "device/plain.h"
#include "object/value.h"

Plain toPlain(const Value&, int depth = 0); // What is no plain data becomes null.
Value toValue(const Plain&); // Throws an Error on a JSON text that is none.
