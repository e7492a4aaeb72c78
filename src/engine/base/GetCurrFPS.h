// Measures the frames. Movements that were made for 60 a second are multiplied by `fpsScale`.

#pragma once

#include "display/animation_clock.h"

class GetCurrFPS final : public Object, public Animated {
public:
    void construct(); // Begins to measure.
    void advanceTime(double seconds) override;

    double fpsScale = 1;

private:
    double m_time = 0;
    int m_frames = 0;
    int m_rate = 60; // The last rate that differed.
};

template <>
Class& classOf<GetCurrFPS>();
