#include "engine/book/Excerpt.h"

#include "display/painter.h"

REFLECT(Excerpt, QSprite);

void Excerpt::construct(const Ref<DisplayObject>& whole, const Rectangle& part)
{
    m_whole = whole;
    m_part = part;
    clipRect(Rectangle{ 0, 0, part.width, part.height });
}

void Excerpt::draw(Painter& painter) { m_whole->render(painter, { 1, 0, 0, 1, -m_part.x, -m_part.y }); }

void Excerpt::addBounds(Bounds& bounds, const Matrix& matrix) const
{
    bounds.add(matrix * Rectangle{ 0, 0, m_part.width, m_part.height });
}
