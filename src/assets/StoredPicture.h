// The file in which a downloaded picture waits for its use: its pixels, or the packed picture as it came.

#pragma once

#include "object/value.h"

namespace StoredPicture {

std::string pack(const Value& picture); // A Bitmap, or the Bytes of a packed one.
Value unpack(std::string bytes); // Returns what was packed, and a Bitmap for any picture file. Null for a damaged one.

} // namespace StoredPicture
