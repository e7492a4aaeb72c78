/*
 * Shows of an element only what a pie used as its mask has swept. The wrapper steps into the
 * element's place: it takes over its name, display data, matrix and index, and then holds the
 * element as its child. From then on the ratio goes to the pie, while colour and texture go to the
 * element.
 */
#include "engine/movie/QQuadSection.h"

REFLECT(QQuadSection, Pie, op);
REFLECT(QQuadSectionMovieClip, Sprite, ratio, texture, mc, op);

void QQuadSection::construct(double width, double height, unsigned color)
{
    Pie::construct(width, height, color);
    touchable(false);
}

void QQuadSectionMovieClip::construct(const Ref<DisplayObject>& element)
{
    m_element = element;
    mc = dynamic_cast<QMovieClip*>(element.get());
    touchable(false);
    name = element->name;
    if (auto* display = dynamic_cast<IDisplay*>(element.get())) {
        display->forgetMatrix();
        op = display->op;
        img_depth(display->img_depth());
    }
    const Rectangle box = element->getBounds(element.get()); // The mask lies in its coordinates.
    m_pie = make<QQuadSection>(box.width, box.height);
    m_pie->x(box.x);
    m_pie->y(box.y);
    transformationMatrix(element->transformationMatrix());
    // The wrapper carries the matrix now. Left on the element too, it would be applied twice.
    element->transformationMatrix({});
    // Has to come before addChild(), which takes the element out of its old parent, and with it
    // the index.
    if (const Ref<Container> parent = element->parent())
        parent->addChildAt(this, parent->getChildIndex(element));
    addChild(element);
    element->mask(m_pie);
}

Ref<Texture> QQuadSectionMovieClip::texture() const
{
    const auto* image = dynamic_cast<const Image*>(m_element.get());
    return image ? image->texture() : nullptr;
}

void QQuadSectionMovieClip::texture(const Ref<Texture>& texture)
{
    if (auto* image = dynamic_cast<Image*>(m_element.get()))
        image->texture(texture);
}
