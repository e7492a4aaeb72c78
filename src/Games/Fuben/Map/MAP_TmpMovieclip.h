// A clip that plays once on a square of the map, and goes.

#pragma once

#include "display/container.h"

class SwfSprite;

class MAP_TmpMovieclip final : public Sprite {
public:
    void construct(const Ref<SwfSprite>& clip, const Function& onEnd);

    int row = 0;
    int col = 0;
    int renderIndex = 1001; // The clip lies above the thing on its square.
};

template <>
Class& classOf<MAP_TmpMovieclip>();
