// A container that can be cut to a rectangle.

#pragma once

#include "display/container.h"
#include "display/quad.h"

class QSprite : public Sprite {
public:
    void dispose() override;

    Value clipRect() const { return m_clipRect; }
    void clipRect(const Value& rectangle); // Takes its own coordinates. Null shows all again.
    virtual void flatten() { } // What moves in it stops.
    void unflatten() { }

private:
    Value m_clipRect = nullptr;
    Ref<Quad> maskQ;
};

template <>
Class& classOf<QSprite>();
