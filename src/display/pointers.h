// Takes fingers and mouse to the objects under them.

#pragma once

#include "device/input.h"
#include "display/stage.h"

#include <deque>

class Pointers {
public:
    void add(const Touch&);
    void add(const Wheel& wheel) { m_wheels.push_back(wheel); }

    // Delivers what has come since the last frame: to the classic list first and, unless a listener there stops it,
    // to the GPU list. A finger that moved many times moves once.
    void deliver(Screen&);
    void forget(); // Ends all touches without telling anybody: their display is gone.

private:
    struct Pressed { // One finger on the GPU list.
        Ref<TouchPoint> point;
        std::vector<Ref<DisplayObject>> way; // From the target to the root, as it was when it was pressed.
    };

    bool deliverToClassic(Stage&, const Touch&); // False when it was stopped.
    void deliverToGpu(Stage&, std::span<const Touch>);

    std::deque<Touch> m_waiting;
    std::vector<Wheel> m_wheels;
    std::vector<Pressed> m_pressed;
    Ref<DisplayObject> m_under; // What the mouse is over, on the classic list.
    Ref<DisplayObject> m_down;
};
