// Values in files of the storage directory.

#pragma once

#include "object/value.h"

namespace Storage {

// The path for a name that may come from outside. Throws when it leads out of the directory.
std::string pathOf(std::string_view name);

// Undefined without the file. A damaged one counts as absent and is kept aside with the ending ".damaged". For one that
// can't be read now the first gives undefined, too, and the second throws a FileError.
Value read(std::string_view name);
Value readIfThere(std::string_view name);
void write(std::string_view name, const Value&); // Throws a FileError.

} // namespace Storage
