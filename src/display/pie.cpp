/*
 * Draws the swept part of a rectangle as a fan of triangles. Its points run from 0 to 1 and serve
 * twice: as texture places, and, multiplied by width and height, as places of the mesh. The
 * setters store a value and ask for a redraw; draw() then builds the mesh anew.
 */
#include "display/pie.h"

#include "display/painter.h"

#include <numbers>

REFLECT(Pie, DisplayObject, ratio, texture);

void Pie::construct(double width, double height, unsigned color)
{
    m_width = width;
    m_height = height;
    m_color = color;
}

void Pie::ratio(double value)
{
    m_ratio = std::clamp(value, 0.0, 1.0);
    requireRedraw();
}

void Pie::color(unsigned value)
{
    m_color = value;
    requireRedraw();
}

void Pie::texture(const Ref<Texture>& value)
{
    m_texture = value;
    requireRedraw();
}

void Pie::draw(Painter& painter)
{
    if (m_ratio < 0.0001)
        return;
    // A fan around the middle, through the corners on the way and to where the hand points. Places from 0 to 1.
    std::vector<Point> points{ { 0.5, 0.5 }, { 0.5, 0 } };
    constexpr Point corners[] = { { 1, 0 }, { 1, 1 }, { 0, 1 }, { 0, 0 } };
    // The hand passes the corners at 1/8, 3/8, 5/8 and 7/8 of a turn. At ratio 0.5 the first two
    // are added, then the end (0.5, 1): five points, three triangles.
    for (int corner = 0; corner < 4 && m_ratio > (corner * 2 + 1) / 8.0; ++corner)
        points.push_back(corners[corner]);
    const double angle = m_ratio * 2 * std::numbers::pi, x = std::sin(angle), y = -std::cos(angle);
    // Stretches the direction until its longer part is 0.5, which puts the end on the edge of the
    // rectangle, not on a circle.
    const double reach = 0.5 / std::max(std::abs(x), std::abs(y));
    points.push_back({ 0.5 + x * reach, 0.5 + y * reach });

    std::vector<Painter::Corner> mesh;
    std::vector<std::uint16_t> triangles;
    for (const Point& point : points)
        mesh.push_back({ { point.x * m_width, point.y * m_height }, point });
    for (std::uint16_t last = 2; last < mesh.size(); ++last)
        triangles.insert(triangles.end(), { 0, static_cast<std::uint16_t>(last - 1), last });
    painter.mesh(mesh, triangles, { .texture = m_texture.get(), .color = m_color });
}

void Pie::addBounds(Bounds& bounds, const Matrix& matrix) const
{
    bounds.add(matrix * Rectangle{ 0, 0, m_width, m_height });
}
