// Drives a world's camera to a span of the scene, and then keeps it there. The span closes in on the view, so it gets
// there whoever the camera follows meanwhile.

#pragma once

#include "display/animation_clock.h"

class QWorld;

class GotoCameraLogic final : public Object, public Animated {
public:
    void construct(const Ref<QWorld>& world);
    void dispose();

    // `done` is called with `value` when the camera is there. The time is the share of the way left that it makes in
    // each frame: 1 is at once. With `isLocked` the sprites are held inside, too.
    void gotoCamera(const Value& rectangle, const Function& done, const Value& value = nullptr, double time = 1,
        bool isLocked = true);
    void gotoCameraNum(double left, double right, double zoom, const Function& done, const Value& value = nullptr,
        double time = 1, bool isLocked = true);
    void isLockCurrCamera(bool isLocked); // The same span again.
    void advanceTime(double seconds) override;

    bool isGotoBorder = false; // It holds the sprites inside.

private:
    void finish();

    Ref<QWorld> m_world;
    struct Span {
        double left = 0;
        double right = 0;
    };
    Span m_goal;
    Span m_now;
    double m_zoom = 1;
    double m_time = 1;
    Function m_done;
    Value m_value;
};

template <>
Class& classOf<GotoCameraLogic>();
