// A bag that jumps out of who has died, bounces on the floor and waits. The player's sprite opens it by walking over
// it: what is in it rises and flies to him.

#pragma once

#include "engine/movie/QMovieClip.h"

class QWorld;

class QProp final : public QMovieClip {
public:
    // A clip with the labels "空中", "落地" and "打开".
    void construct(const Value& library, const Text& name);
    void dispose() override;

    bool check(double x, double jumpY); // Somebody is there, so high above the floor. True: he has opened it.
    void open();
    double floor = 0; // Where it lands.

private:
    void onStage();
    void onFrame();
    void bounceOffBorders();
    void land();
    void onIcons(const Value& library);
    void fade();

    Ref<QWorld> m_world; // Null without one: then it has no shadow and flies as far as it likes.
    Ref<DisplayObject> m_shadow;
    Point m_speed;
    double m_gravity = 0;
    double m_bounce = 0; // The speed with which it left the floor last.
    double m_lastLanding = 0;
    bool m_hasLanded = false;
    bool m_isOpen = false;
};

template <>
Class& classOf<QProp>();
