// Turns the touches on one object, the target, into a gesture that one callback hears of.

#pragma once

#include "ui/MyView/MyMouseEventGpu.h"

class MyGesture : public Object {
public:
    virtual void destroyF();

    Value FValue; // Goes to the callback, unless it is null.
    bool pause = false;

protected:
    void begin(const Ref<DisplayObject>& target, const Value& callback, const Value& value);
    void trackDisplay(); // Follows all touches on the display, from the first unit that the finger moves.
    void hear(const char* event, const Function& listener) const { m_tracker->setValue(event, listener); }
    // Whether the player sees the target at this place of the stage: a list may have moved it out of its window.
    bool isShownAt(const Point& place) const;

    Ref<DisplayObject> m_target;
    Value m_callback;
    Ref<MyMouseEventGpu> m_tracker;
    bool m_isPressed = false;
};

template <>
Class& classOf<MyGesture>();
