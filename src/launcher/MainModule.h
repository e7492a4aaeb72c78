// The file in which a downloaded main module waits for the next start.

#pragma once

#include "object/text.h"

#include <optional>

namespace MainModule {

inline constexpr const char* ending = ".so";

void write(const Text& name, std::string_view module, std::string_view signature); // Throws a FileError.
// Nothing for a file that is missing or damaged, or that did not come from the publisher of updates, whose key
// (Ed25519, in Base64) this is.
std::optional<std::string> read(const Text& name, std::string_view publisherKey);

} // namespace MainModule
