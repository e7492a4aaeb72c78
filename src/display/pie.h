// A rectangle that shows only what a hand has swept, clockwise from twelve: for dials and cooling-down marks, also as a
// mask.

#pragma once

#include "display/display_object.h"
#include "display/texture.h"

class Pie : public DisplayObject {
public:
    void construct(double width, double height, unsigned color = 0xFFFFFF);

    double ratio() const { return m_ratio; } // 0: nothing, 1: all.
    void ratio(double);
    unsigned color() const override { return m_color; }
    void color(unsigned) override;
    Ref<Texture> texture() const { return m_texture; } // Spread over the whole rectangle.
    void texture(const Ref<Texture>&);

    void draw(Painter&) override;
    void addBounds(Bounds&, const Matrix&) const override; // The bounds of the whole rectangle.

private:
    double m_width = 0;
    double m_height = 0;
    double m_ratio = 1;
    unsigned m_color = 0xFFFFFF;
    Ref<Texture> m_texture;
};

template <>
Class& classOf<Pie>();
