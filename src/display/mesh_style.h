// What the pixels of an image mean, as a class that can be given to many images at once.

#pragma once

#include "display/quad.h"

class MeshStyle : public Object {
public:
    virtual void apply(Image& image) const { image.maskThreshold = 0; }
};

// An image used as a mask cuts by its pixels instead of by its box.
class TextureMaskStyle final : public MeshStyle {
public:
    void construct(double threshold = 0.5) { this->threshold = threshold; }
    void apply(Image& image) const override { image.maskThreshold = threshold; }

    double threshold = 0.5;
};

template <>
Class& classOf<MeshStyle>();
template <>
Class& classOf<TextureMaskStyle>();
