// Fits layouts and windows that were made for the whole design stage to the part of it that the device shows.

#pragma once

#include "display/display_object.h"

class Tool_ViewFit final : public Object {
public:
    static bool isFat(); // The device is at least as wide as the design stage, for its height.

    // Moves and shrinks the children of a layout, once. Those that its metadata leaves out follow rules of their own:
    // what lies at an edge stays there, and what covers the stage goes on covering the screen.
    static void onViewFitF(const Value& layout);

    // 0: squeezed. 1: shrunk to the width, kept at the bottom. 2: its origin in the middle. 3: that, and shrunk.
    // 4: shrunk and centred, while its first child, the back, goes on covering the screen. 4.1: without the back.
    // 4.2: the back lies in the middle. 5, 6: shrunk as the width or the height is.
    static void onWindowFitScreen(const Ref<DisplayObject>& window, double type = 0);
};

template <>
Class& classOf<Tool_ViewFit>();
