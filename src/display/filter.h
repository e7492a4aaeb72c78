// Filters: a node is drawn into a texture, which a filter's passes change before it is drawn in the node's place.

#pragma once

#include "display/texture.h"

class Filter : public Object {
public:
    struct Pass {
        // A fragment function, vec4 filtered(vec2 place), of premultiplied colours. Places run from 0 to 1. It reads
        // the picture that goes in with picture(place), constants with constant(i), and the result's pixels as `size`.
        std::string_view shader; // The text of a literal: it must outlast the frame.
        std::vector<float> constants; // Four numbers for each constant.
        double scale = 1; // The result's scale, against the node as it was drawn.
        int original = 0; // original(place) reads what went into the pass that lies so many before this.
        static constexpr int mostConstants = 64;
    };

    // Units around the node that the result also covers. `box`: the node's own.
    virtual double margin(const Rectangle&) const { return 0; }
    virtual std::vector<Pass> passes(double pixelsPerUnit) const = 0;
    virtual bool isGrey() const { return false; } // True: it only takes the colours, which an image can do without it.
    void cache() { isCached = true; } // The result stays until clearCache() or until the node's size or turn changes.
    void clearCache();
    virtual void dispose() { clearCache(); }

    bool isCached = false;
    double resolution = 1; // Pixels of the working pictures for a pixel of the screen.
    double detail = 1; // The same for the node itself. With 2, its slanted edges have no steps.

private:
    friend class Painter;

    struct {
        Ref<TextureRoot> picture;
        Rectangle box; // The node's box when the picture was made; `turn`: how it was turned and scaled.
        Matrix turn;
        Rectangle place; // The picture's place, seen from the node's origin.
    } m_cache;
};

class ColorMatrixFilter final : public Filter {
public:
    static constexpr double greyWeights[] = { 0.3086, 0.6094, 0.082 }; // Red, green, blue
    bool isGrey() const override;
    void construct(const Ref<List>& matrix = nullptr); // 20 numbers: rows R, G, B, A; offsets from 0 to 255.
    void adjustBrightness(double value); // Every adjustment goes from -1 to 1, on top of what is there.
    void adjustContrast(double value);
    void adjustSaturation(double value);
    void adjustHue(double value);
    void tint(unsigned color, double amount = 1);
    void invert();
    void reset();
    void concat(const Ref<List>& matrix);
    Ref<Bitmap> applied(const Ref<Bitmap>&) const; // The filtered form of a picture in memory.
    std::vector<Pass> passes(double) const override;

    Ref<List> matrix;
};

// A blur of 1 spreads over some 2 units, one of 4 over twice as much.
class BlurFilter final : public Filter {
public:
    void construct(double blurX = 1, double blurY = 1, double resolution = 1);
    double margin(const Rectangle& box) const override;
    std::vector<Pass> passes(double pixelsPerUnit) const override;

    static constexpr double authoredBlur = 0.1; // A blur of one pixel in the authoring tools.

    double blurX = 1;
    double blurY = 1;
};

class GlowFilter : public Filter { // A soft edge in one colour behind the node.
public:
    void construct(unsigned color = 0xFFFF00, double alpha = 1, double blur = 1, double resolution = 0.5);
    double margin(const Rectangle& box) const override;
    std::vector<Pass> passes(double pixelsPerUnit) const override;

    static constexpr double authoredStrength = 1.5; // The alpha of a glow whose strength there is 1.

    unsigned color = 0xFFFF00;
    double alpha = 1; // Above 1 the glow becomes an outline.
    double blur = 1;
    double distance = 0; // The glow's distance from the node, toward `angle`.
    double angle = 0; // Radians
};

class DropShadowFilter final : public GlowFilter {
public:
    void construct(double distance = 4, double angle = 0.785, unsigned color = 0, double alpha = 0.5, double blur = 1,
        double resolution = 0.5);
};

class FilterChain final : public Filter {
public:
    void construct(Arguments filters);
    void addFilter(const Ref<Filter>&);
    double margin(const Rectangle& box) const override;
    std::vector<Pass> passes(double pixelsPerUnit) const override;
    void dispose() override;

    Ref<List> filters = list();
};

template <>
Class& classOf<Filter>();
