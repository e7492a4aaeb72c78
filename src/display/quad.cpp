/*
 * Draws a rectangle in one colour or, as an Image, with a texture stretched over it. The size
 * belongs to the rectangle and stays apart from the object's scale; box() gives it to drawing and
 * hit tests alike. Setters that change the look ask for a redraw. With a grid set, Image::draw()
 * hands over to drawSlices(), which divides the box into up to nine parts.
 */
#include "display/quad.h"

#include "display/painter.h"

REFLECT(Quad, DisplayObject, size);
REFLECT(Image, Quad, texture, readjustSize, textureSmoothing, scale9Grid, maskThreshold);

void Quad::construct(double width, double height, unsigned color)
{
    m_width = width;
    m_height = height;
    m_color = color;
}

void Quad::color(unsigned color)
{
    m_color = color;
    requireRedraw();
}

void Quad::size(double width, double height)
{
    m_width = width;
    m_height = height;
    requireRedraw();
}

void Quad::draw(Painter& painter) { painter.box(box(), { .color = m_color }); }

void Quad::addBounds(Bounds& bounds, const Matrix& matrix) const
{
    // Two opposite corners are enough while the sides stay parallel to the axes. A turned
    // rectangle needs all four.
    if (matrix.isUpright()) {
        bounds.add(matrix * Point{ 0, 0 });
        bounds.add(matrix * Point{ m_width, m_height });
    } else {
        for (const Point& corner : { Point{ 0, 0 }, { m_width, 0 }, { 0, m_height }, { m_width, m_height } })
            bounds.add(matrix * corner);
    }
}

// The point is in the object's own coordinates. A mask is not hit itself, and what a mask hides
// cannot be hit either.
DisplayObject* Quad::hitTest(const Point& local)
{
    return visible() && touchable() && !isMask() && box().contains(local) && isUnderMask(local) ? this : nullptr;
}

// Without a texture the size stays at 1 by 1 until the first one arrives.
void Image::construct(const Ref<Texture>& texture)
{
    m_texture = texture;
    if (texture)
        size(texture->width(), texture->height());
}

void Image::texture(const Ref<Texture>& texture)
{
    if (m_texture == texture)
        return;
    // The first texture after none sets the size; a later exchange of one for another keeps it.
    if (!m_texture && texture)
        size(texture->width(), texture->height());
    m_texture = texture;
    requireRedraw();
}

void Image::readjustSize()
{
    if (m_texture)
        size(m_texture->width(), m_texture->height());
}

void Image::textureSmoothing(const Text& smoothing)
{
    // Any word but "none" turns smoothing on and reads back as "bilinear".
    m_isSmooth = smoothing != "none";
    requireRedraw();
}

Value Image::scale9Grid() const { return m_grid.isEmpty() ? Value(nullptr) : Value(m_grid); }

void Image::scale9Grid(const Value& grid)
{
    // An empty rectangle stands for no grid, so null and a grid without area both lead to plain
    // drawing.
    m_grid = grid.isAbsent() ? Rectangle() : Rectangle::fromValue(grid);
    requireRedraw();
}

void Image::draw(Painter& painter)
{
    if (!m_texture)
        return;
    painter.cover(box(), *m_texture);
    if (!m_grid.isEmpty())
        return drawSlices(painter);
    painter.box(
        box(), { .texture = m_texture.get(), .color = m_color, .isSmooth = m_isSmooth, .threshold = maskThreshold });
}

// Nine parts: the corners keep their size on the screen, whatever scale the object has.
void Image::drawSlices(Painter& painter) const
{
    struct Cuts { // Cuts along one side, in the image and in the texture's content, 0 to 1.
        double places[4], regions[4];
    };
    // `start` and `end`: of the content, which lacks edges that were trimmed.
    const auto cuts
        = [](double size, double scale, double first, double second, double whole, double start, double end) -> Cuts {
        // Divided by the scale, which later multiplies them again. For size 100, scale 2, cuts at
        // 10 and 30 of 40 and nothing trimmed, both edges are 5: places 0, 5, 95, 100 and regions
        // 0, 0.25, 0.75, 1. On the screen the edges measure 10 again.
        double before = first / scale, after = (whole - second) / scale;
        if (before + after > size) { // The side is too small for both edges: they share what there is.
            // With size 6 in that example, both edges shrink from 5 to 3. The middle has no width
            // left and is skipped below.
            const double part = size / (before + after);
            before *= part;
            after *= part;
        }
        // If the content starts at 4 of the first 10, an edge of 5 begins at 2, leaving the
        // trimmed part blank. An edge of no width is kept from the division.
        const double trimmedBefore = first > 0 ? before * std::min(start / first, 1.0) : 0;
        const double trimmedAfter = whole > second ? after * std::min((whole - end) / (whole - second), 1.0) : 0;
        const auto region = [&](double point) { return std::clamp((point - start) / (end - start), 0.0, 1.0); };
        return { { trimmedBefore, before, size - after, size - trimmedAfter },
            { 0, region(first), region(second), 1 } };
    };
    const Rectangle& content = m_texture->content();
    // A mirrored object has a negative scale, and one scaled to nothing would divide by zero.
    const double ownX = std::max(1e-6, std::abs(DisplayObject::scaleX())),
                 ownY = std::max(1e-6, std::abs(DisplayObject::scaleY()));
    const auto [x, u] = cuts(m_width, ownX, m_grid.x, m_grid.right(), m_texture->width(), content.x, content.right());
    const auto [y, v]
        = cuts(m_height, ownY, m_grid.y, m_grid.bottom(), m_texture->height(), content.y, content.bottom());
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) {
            const Rectangle box{ x[column], y[row], x[column + 1] - x[column], y[row + 1] - y[row] };
            if (!box.isEmpty())
                painter.box(box, { u[column], v[row], u[column + 1] - u[column], v[row + 1] - v[row] },
                    { .texture = m_texture.get(),
                        .color = m_color,
                        .isSmooth = m_isSmooth,
                        .threshold = maskThreshold });
        }
}

void Image::dispose()
{
    Quad::dispose();
    m_texture = nullptr;
}
