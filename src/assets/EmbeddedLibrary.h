// The clips that belong to the program itself: logo, loading pictures, and the dialogs for when nothing else is there.
// They play on the classic list.

#pragma once

#include "assets/atlas/SwfMovieClip.h"

namespace EmbeddedLibrary {

bool has(const Text& symbol);
Ref<SwfSprite> create(const Text& symbol); // A clip or a sprite. Throws for one that there is not.

} // namespace EmbeddedLibrary
