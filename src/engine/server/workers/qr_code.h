#pragma once

#include "engine/server/workers/RawPicture.h"

// The text of a QR code in the picture, or nothing if it is empty. Throws an Error if there is no code. Each look at a
// part of the picture runs within `look`, which says whether to go on.
std::string readQrCode(const RawPicture&, const std::function<bool(const std::function<void()>& action)>& look);
