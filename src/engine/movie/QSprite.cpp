/*
 * Cuts a sprite to a rectangle by means of a quad that serves as its mask and is made at the first
 * use.
 */
#include "engine/movie/QSprite.h"

REFLECT(QSprite, Sprite, clipRect, flatten, unflatten);

void QSprite::dispose()
{
    clipRect(nullptr);
    Sprite::dispose();
}

void QSprite::clipRect(const Value& rectangle)
{
    m_clipRect = rectangle.isAbsent() ? Value(nullptr) : rectangle;
    if (rectangle.isAbsent()) {
        if (!maskQ)
            return;
        // The mask is let go before its quad is disposed of, so the sprite never holds a dead one.
        mask(nullptr);
        std::exchange(maskQ, nullptr)->dispose();
        return;
    }
    // Later rectangles move the same quad instead of making another.
    if (!maskQ)
        maskQ = make<Quad>(1, 1);
    const Rectangle box = Rectangle::fromValue(rectangle);
    maskQ->place(box.x, box.y, box.width, box.height, 0, 0);
    mask(maskQ);
}
