// A thing that the party got: its icon rises, flies to where the player finds it again, and goes.

#pragma once

#include "display/container.h"

class Fuben_getObjectFlyAni final : public Object {
public:
    // The icon is on the display already.
    void construct(const Ref<DisplayObject>& icon, double x, double y, double delaySeconds);

private:
    void rise();
    void fly();
    void vanish();
    bool isOver(); // True: the icon was taken off the display.
    void move(double seconds, const Function& onEnd, const std::function<void(class Tween&)>& how);

    Ref<DisplayObject> m_icon;
    Point m_goal;
};

template <>
Class& classOf<Fuben_getObjectFlyAni>();
