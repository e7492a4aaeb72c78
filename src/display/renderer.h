// Draws lists on the GPU. Without one it does nothing, and everything else works all the same.

#pragma once

#include "display/painter.h"

class Renderer {
public:
    static Renderer& current(); // Made on first use, for the device's context.

    // Into the window or the device's framebuffer. `color` clears it: 0xRRGGBB.
    void draw(Painter&, unsigned color = 0);
    // Into a texture, on top of what it holds unless it is cleared. Kept for the next frame when none is running.
    void draw(Painter&, const Ref<TextureRoot>& target, bool clears);
    Ref<Bitmap> picture(); // What the last frame showed; null without a GPU.

    void lose(); // The context is gone: forget every GPU object. The next frame makes them anew.

    struct Figures {
        int draws = 0;
        int calls = 0;
        int textures = 0;
        double textureBytes = 0;
    };
    const Figures& figures() const; // Of the last frame.
};
