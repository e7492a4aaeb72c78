// Rectangles, plain or with a picture.

#pragma once

#include "display/display_object.h"
#include "display/texture.h"

class Quad : public DisplayObject {
public:
    void construct(double width = 1, double height = 1, unsigned color = 0xFFFFFF);

    unsigned color() const override { return m_color; }
    void color(unsigned color) override;
    void size(double width, double height); // Sets the size of the rectangle itself, without scaling.
    Rectangle box() const { return { 0, 0, m_width, m_height }; }

    void draw(Painter&) override;
    void addBounds(Bounds&, const Matrix&) const override;
    DisplayObject* hitTest(const Point& local) override;

protected:
    double m_width = 1;
    double m_height = 1;
    unsigned m_color = 0xFFFFFF;
};

class Image : public Quad {
public:
    void construct(const Ref<Texture>& texture);

    Ref<Texture> texture() const { return m_texture; }
    void texture(const Ref<Texture>&); // Keeps the size; readjustSize() takes that of the texture.
    void readjustSize();
    Text textureSmoothing() const { return m_isSmooth ? "bilinear" : "none"; }
    void textureSmoothing(const Text&);
    // A box in points of the texture: the corners around it keep their size when the image is scaled. Null: none.
    Value scale9Grid() const;
    void scale9Grid(const Value&);

    bool takesGrey() const override { return color() == 0xFFFFFF; } // Tints come after it.
    void draw(Painter&) override;
    void dispose() override; // The texture stays; others may share it.

    double maskThreshold = 0; // Above 0, a mask is cut by the pixels whose alpha reaches it.

private:
    void drawSlices(Painter&) const;

    Ref<Texture> m_texture;
    Rectangle m_grid;
    bool m_isSmooth = true;
};

template <>
Class& classOf<Quad>();
template <>
Class& classOf<Image>();
