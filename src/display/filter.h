// Filters: a node is drawn into a texture, which a filter's passes change before it is drawn in the node's place.

#pragma once

#include "display/texture.h"

class Filter : public Object {
public:
    struct Pass {
        std::string shader; // A fragment function: vec4 filtered(vec2 place), which reads with picture(place).
        std::vector<float> constants; // Read as constant(i), four each.
        double scale = 1;             // Of the result, against the picture that goes in.
    };

    virtual double margin() const { return 0; } // Units around the node that the result also covers.
    virtual std::vector<Pass> passes(double pixelsPerUnit) const = 0;
    void cache() { isCached = true; } // The result stays until clearCache() or until the size changes.
    void clearCache();
    virtual void dispose();

    bool isCached = false;
    double resolution = 1; // Pixels of the working texture for a pixel of the screen.

    Ref<TextureRoot> cached; // For the renderer.
};

class ColorMatrixFilter final : public Filter {
public:
    void construct(const Ref<List>& matrix = nullptr); // 20 numbers: rows R, G, B, A; offsets from 0 to 255.
    void adjustBrightness(double value);               // Each from -1 to 1, on top of what is there.
    void adjustContrast(double value);
    void adjustSaturation(double value);
    void adjustHue(double value);
    void tint(unsigned color, double amount = 1);
    void invert();
    void reset();
    void concat(const Ref<List>& matrix);
    std::vector<Pass> passes(double) const override;

    Ref<List> matrix;
};

class BlurFilter final : public Filter {
public:
    void construct(double blurX = 1, double blurY = 1, double resolution = 1);
    double margin() const override;
    std::vector<Pass> passes(double pixelsPerUnit) const override;

    double blurX = 1;
    double blurY = 1;
};

class GlowFilter final : public Filter { // A soft edge in one colour behind the node; a shadow with an offset.
public:
    void construct(unsigned color = 0xFFFF00, double alpha = 1, double blur = 1, double resolution = 0.5);
    double margin() const override;
    std::vector<Pass> passes(double pixelsPerUnit) const override;

    unsigned color = 0xFFFF00;
    double alpha = 1;
    double blur = 1;
    double distance = 0;
    double angle = 0;
};

class FilterChain final : public Filter {
public:
    void construct(Arguments filters);
    void addFilter(const Ref<Filter>&);
    double margin() const override;
    std::vector<Pass> passes(double pixelsPerUnit) const override;
    void dispose() override;

    Ref<List> filters = list();
};

template <>
Class& classOf<Filter>();
