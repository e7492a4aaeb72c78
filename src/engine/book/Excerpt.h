// Shows a part of another object, which need not be on the display itself and may have several excerpts.

#pragma once

#include "engine/movie/QSprite.h"

class Excerpt final : public QSprite {
public:
    void construct(const Ref<DisplayObject>& whole, const Rectangle& part); // In the whole's own coordinates.
    void draw(Painter&) override;
    void addBounds(Bounds&, const Matrix&) const override;

private:
    Ref<DisplayObject> m_whole;
    Rectangle m_part;
};

template <>
Class& classOf<Excerpt>();
