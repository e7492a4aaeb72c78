// The part of a world that moves all of it at once: shakes, a moment that stands still, words that rise, and what lies
// over the whole scene.

#pragma once

#include "display/quad.h"

class HitTextEffect;
class QWorld;
class ShakeLogic;
class SoundWave;

class WorldEffects {
public:
    Ref<HitTextEffect> he;
    // A number, or a word of the library "effect", near the place.
    void showEffectText(const Text& text, double x, double y, unsigned color = 0xFFFFFF, double scale = 1);
    // The display stands still for so many milliseconds, with rings around the point.
    void soundWave(const Point& point, double time, double scale = 1.2, double step = 0.03);
    // So many jumps of the ground. An amplitude of 0 is the usual one; with a zoom the scene also jumps towards the
    // eye.
    void shake(int count, double timeScale = 1, double amplitude = 0,
        double zoom = std::numeric_limits<double>::quiet_NaN(), int type = 0);
    void shakeScale(double zoom, double time = 100);
    void showStageTip(); // The scene's clip "StageTip", once, in the middle.
    void fanxiang(bool isOn); // Everything behind the sprites is red.
    Rectangle getStageRect() const; // All that the camera may show, in the world's units.

protected:
    explicit WorldEffects(QWorld&);
    ~WorldEffects();
    void beginEffects();
    void disposeEffects();

private:
    QWorld& m_world;
    Ref<ShakeLogic> m_shakes;
    Ref<SoundWave> m_wave; // The rings that were shown last.
    Ref<Quad> m_red;
};
