// Textures: regions of pictures that the GPU holds. Their sizes are right without a GPU.

#pragma once

#include "display/bitmap.h"

class GpuTexture;

// A picture on the GPU. It uploads itself when it is first drawn, and again after a lost context: from `onRestore`
// where that is set, else from what it was made of.
class TextureRoot final : public Object {
public:
    ~TextureRoot() override;

    static Ref<TextureRoot> of(Ref<Bitmap> bitmap, bool hasMipmaps = false);
    static Ref<TextureRoot> ofPicture(std::string bytes, bool hasMipmaps = false); // Keeps the packed bytes.
    static Ref<TextureRoot> empty(int width, int height);  // To draw into; transparent, also after a restore.
    static Ref<TextureRoot> glyphs(int width, int height); // White with 8 bits of alpha, written part by part.

    int width() const { return m_width; } // Pixels
    int height() const { return m_height; }
    void upload(Ref<Bitmap>); // Replaces the picture; the size stays.
    void write(int x, int y, int width, int height, const unsigned char* alphas); // Only of `glyphs`.
    Ref<Bitmap> read() const; // What the GPU holds; null without one.
    void dispose();
    bool isDisposed() const { return m_isDisposed; }

    Function onRestore; // Called with this root after a lost context; uploads anew.

    GpuTexture& gpu() const; // For the renderer.

private:
    int m_width = 0;
    int m_height = 0;
    bool m_isDisposed = false;
    std::unique_ptr<GpuTexture> m_gpu;
};

class Texture : public Object {
public:
    // Its size in points is that of its pixels, divided by the scale.
    static Ref<Texture> of(Ref<TextureRoot> root, double scale = 1);
    static Ref<Texture> fromBitmap(Ref<Bitmap> bitmap, bool hasMipmaps = false, double scale = 1);
    static Ref<Texture> fromPicture(std::string bytes, bool hasMipmaps = false, double scale = 1);
    static Ref<Texture> fromColor(double width, double height, unsigned color = 0xFFFFFFFF);

    // A region in points of this one. `frame` places it in a larger box, as packers that trim pictures need: its x
    // and y are negative by the width of the trimmed edges. A rotated region lies clockwise in its parent.
    // `scaleModifier`: the size shown is that of the region divided by it.
    Ref<Texture> part(const Rectangle& region, const Rectangle* frame = nullptr, bool isRotated = false,
        double scaleModifier = 1) const;

    double width() const { return m_frame.width; } // Points, of the frame.
    double height() const { return m_frame.height; }
    double scale() const { return m_scale; }               // Pixels for a point.
    const Rectangle& content() const { return m_content; } // Where the pixels lie in the box of width and height.
    const Rectangle& region() const { return m_region; }   // In pixels of the root.
    bool isRotated() const { return m_isRotated; }
    const Ref<TextureRoot>& root() const { return m_root; }
    Point place(double u, double v) const; // Of a point in `content`, both from 0 to 1: place in the root, 0 to 1.
    void dispose();                        // Also the root, which other textures may share.

protected:
    Ref<TextureRoot> m_root;
    Rectangle m_region;
    Rectangle m_content;
    Rectangle m_frame;
    double m_scale = 1;
    bool m_isRotated = false;
};

template <>
Class& classOf<Bitmap>();
template <>
Class& classOf<TextureRoot>();
template <>
Class& classOf<Texture>();
