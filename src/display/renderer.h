// Draws lists on the GPU. Without one it does nothing, and everything else works all the same.

#pragma once

#include "display/painter.h"

class GlTexture;

class Renderer {
public:
    static Renderer& current(); // Made on first use, for the device's context.
    ~Renderer();

    // Into the window or the device's framebuffer. `color` clears it: 0xRRGGBB.
    void draw(Painter&, unsigned color = 0);
    // Into a texture, at once, on top of what it holds unless it is cleared.
    void draw(Painter&, const Ref<TextureRoot>& target, bool clears);
    void upload(TextureRoot&, const Ref<Bitmap>&); // Uploads it now, while it is there unpacked, not at its first use.

    // What the last frame showed, or what a texture holds. Null without a GPU. On a screen, only until it is presented.
    Ref<Bitmap> picture();
    Ref<Bitmap> picture(const Ref<TextureRoot>&);

    void lose(); // The context is gone, and a new one is there: textures restore themselves.

    int largestTexture(); // Pixels on a side: 2048 on weak devices. Without a GPU as many as a bitmap may have.
    std::string driver(); // What draws, for reports of errors.

    struct Figures {
        int draws = 0;
        int calls = 0;
        int textures = 0;
        std::size_t textureBytes = 0;
    };
    const Figures& figures() const { return m_figures; } // The figures of the last frame.

private:
    using Picture = std::shared_ptr<GlTexture>;
    struct Target;

    Renderer();
    bool isReady(); // There is a GPU, and all is made that it needs.
    void hold(TextureRoot&);
    Picture spare(int width, int height);
    void drawAll(Painter&, const Target&);
    void drawList(const Painter&, const DrawList&, const Target&);
    Picture drawLayer(const Painter&, std::size_t layer);

    std::unique_ptr<class GlPen> m_pen; // Null until it is needed, and again after a lost context.
    Batcher m_batcher;
    std::vector<Picture> m_layers; // What became of the painter's layers.
    struct Spare {
        Picture picture; // Free when nobody else holds it.
        bool isUsed; // True: used since the last frame. The others go.
    };
    std::vector<Spare> m_spares; // Textures to draw layers into.
    Figures m_figures;
};
