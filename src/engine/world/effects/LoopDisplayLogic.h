// A picture that lies side by side with itself and moves on and on.

#pragma once

#include "display/animation_clock.h"
#include "engine/movie/QSprite.h"

class LoopDisplayLogic final : public QSprite, public Animated {
public:
    // Takes the place of the display: an image, or a container that begins with one. `speed`: to the right in each
    // frame.
    void construct(const Ref<DisplayObject>& display, double viewWidth, double speed);
    void dispose() override;
    void advanceTime(double seconds) override;

private:
    double m_speed = 0;
    double m_tile = 0; // A tile's width.
    double m_start = 0;
    double m_way = 0;
};

template <>
Class& classOf<LoopDisplayLogic>();
