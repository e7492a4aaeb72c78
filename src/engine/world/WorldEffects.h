// The part of a world that moves all of it at once: shakes, a moment that stands still, and words that rise.

#pragma once

#include "device/timers.h"
#include "display/geometry.h"

class QWorld;
class SoundWave;

class WorldEffects {
public:
    // A number, or a word of the library "effect", near the place.
    void showEffectText(const Text& text, double x, double y, unsigned color = 0xFFFFFF, double scale = 1);
    // Everything stands still for so many milliseconds, with rings around the point.
    void soundWave(const Point& point, double time, double scale = 1.2, double step = 0.03);
    // So many jumps of the ground. An amplitude of 0 is the usual one; with a zoom the scene also jumps towards the
    // eye.
    void shake(int count, double timeScale = 1, double amplitude = 0,
        double zoom = std::numeric_limits<double>::quiet_NaN(), int type = 0);
    void shakeScale(double zoom, double time = 100);

protected:
    explicit WorldEffects(QWorld& world) : m_world(world) { }

private:
    QWorld& m_world;
};
