// Nine images that keep their corners when the whole is resized. Symbols become images with a grid instead; this one is
// for those who need the parts.

#pragma once

#include "assets/atlas/SwfImage.h"
#include "display/container.h"

#include <array>

class SwfScale9Image : public Sprite {
public:
    void construct(const Ref<Texture>& texture, const Rectangle& grid); // The grid: the centre, in points.

    double width() const override { return _width; }
    void width(double) override;
    double height() const override { return _height; }
    void height(double) override;
    Ref<Texture> texture() const { return _texture; }

private:
    Ref<Texture> _texture;
    Rectangle _scale9Grid;
    std::array<Ref<SwfImage>, 9> _images; // The images row by row.
    double _width = 0;
    double _height = 0;
};

template <>
Class& classOf<SwfScale9Image>();
