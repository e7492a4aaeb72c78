// A container that can be cut to a rectangle.

#pragma once

#include "display/container.h"
#include "display/quad.h"

class QSprite : public Sprite {
public:
    void dispose() override;

    void clipRect(const Value& rectangle); // In its own coordinates. Null shows all again.
    virtual void flatten() { } // What moves in it stops.
    void unflatten() { }

private:
    Ref<Quad> maskQ;
};

template <>
Class& classOf<QSprite>();
