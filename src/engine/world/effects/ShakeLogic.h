// Shakes the ground of a world: its layers jump and fall back, the first time harder. Who stands on it stays.

#pragma once

#include "object/class.h"

class QWorld;

class ShakeLogic final : public Object {
public:
    void construct(const Ref<QWorld>& world);

    // So many jumps more. An amplitude of 0 is the usual one. Type 1 moves all together, sprites included.
    void shake(int count, double timeScale, double amplitude = 0, int type = 0);

private:
    void step();
    void move(double distance);

    Ref<QWorld> m_world;
    int m_left = 0; // Jumps still to come.
    double m_period = 30;
    double m_amplitude = 0;
    int m_type = 0;
    bool m_isStrong = false; // The next jump is the first of a request.
    bool m_isUp = false;
    int m_timer = 0;
};

template <>
Class& classOf<ShakeLogic>();
