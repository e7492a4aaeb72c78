// Pictures in memory: 32-bit RGBA, not premultiplied, rows from the top.

#pragma once

#include "display/geometry.h"

#include <string>
#include <vector>

class Bitmap final : public Object {
public:
    void construct(int width = 0, int height = 0, unsigned color = 0); // 0xAARRGGBB

    // PNG, JPEG or WebP. Throws an Error on a damaged picture or one larger than `largest` pixels on a side.
    static Ref<Bitmap> decode(std::string_view bytes);
    static bool isPicture(std::string_view bytes);
    // The size alone, without decoding the rest. Throws as decode() does.
    static Rectangle sizeOf(std::string_view bytes);
    static constexpr int largest = 8192;

    std::string toPng() const;

    int width() const { return m_width; }
    int height() const { return m_height; }
    unsigned pixel(int x, int y) const; // 0xAARRGGBB; 0 outside.
    void pixel(int x, int y, unsigned color);
    Rectangle visibleBounds() const; // The box around all that is not fully transparent.
    Ref<Bitmap> part(int x, int y, int width, int height) const; // Transparent where it reaches beyond.
    Ref<Bitmap> scaled(int width, int height, bool isSmooth = true) const;
    void draw(const Bitmap& other, int x, int y); // Draws over what is there.
    struct Run {
        int row, start, end;
    };
    std::vector<Run> opaqueRuns() const; // Pixels without transparency, row by row. Short runs are left out.
    void dispose(); // Frees the pixels; the size becomes 0.
    void premultiply(); // Turns the pixels into what the GPU takes. The functions above do not know them any more.
    bool isPremultiplied() const { return m_isPremultiplied; }

    std::vector<unsigned char> pixels; // R, G, B, A

private:
    unsigned char* at(int x, int y) { return pixels.data() + (std::size_t(y) * m_width + x) * 4; }
    const unsigned char* at(int x, int y) const { return pixels.data() + (std::size_t(y) * m_width + x) * 4; }

    int m_width = 0;
    int m_height = 0;
    bool m_isPremultiplied = false;
};

template <>
Class& classOf<Bitmap>();
