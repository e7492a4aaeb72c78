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
    bool deliverToClassic(Stage&, const Touch&); // False when it was stopped.
    void deliverToGpu(Stage&, std::span<const Touch>);

    std::deque<Touch> m_waiting;
    std::vector<Wheel> m_wheels;
    std::vector<Ref<TouchPoint>> m_pressed; // On the GPU list, one for each finger.
    Ref<DisplayObject> m_under; // What the mouse is over, on the classic list.
    Ref<DisplayObject> m_down;
};
