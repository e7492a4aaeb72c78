// What a square of the map shows: its ground, or the thing that stands on it. They exist while the square is near the
// screen.

#pragma once

#include "display/container.h"

class MAP_Tile : public Sprite {
public:
    void construct(const Value& info); // The resource of the map, with its defaults.
    void dispose() override;

    Value getValue(const Text& key) const { return Info[key]; }
    Text Name() const { return Info["swf"].text() + ":" + Info["url"].text(); }

    Ref<DisplayObject> Mc; // The picture; null when the library lacks it.
    Value Info;
    int row = 0;
    int col = 0;

    // Pictures that left the screen wait for the next tile that looks like them.
    static void clearPictures();
};

class MAP_Ground final : public MAP_Tile { };

template <>
Class& classOf<MAP_Tile>();
template <>
Class& classOf<MAP_Ground>();
