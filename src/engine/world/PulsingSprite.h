// A layer of a world that can be zoomed for a moment, around whom the camera follows.

#pragma once

#include "display/container.h"

class PulsingSprite : public Sprite {
public:
    void setScale(double zoom, double time = 100); // Milliseconds of the engine's clock. During a zoom it does nothing.

protected:
    void sink(double distance); // Draws it lower.

private:
    void pulse(const Point& middle, double zoom);

    bool m_isPulsing = false;
    double m_sunk = 0;
};

template <>
Class& classOf<PulsingSprite>();
