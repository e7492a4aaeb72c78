// Takes fingers and mouse to the objects under them.

#pragma once

#include "device/input.h"
#include "display/stage.h"

#include <optional>

class Pointers {
public:
    void add(const Touch& touch) { m_waiting.push_back(touch); }
    void add(const Wheel& wheel) { m_wheels.push_back(wheel); }

    void takeAll(); // See Screen::takeTouches().
    void cover(); // See Screen::coverTouches().
    void uncover() { m_cover.reset(); } // See Screen::uncoverTouches().
    void pressAnew(const Stage& gpu); // See Screen::pressAnew().

    // Delivers what has come since the last frame: to the classic list first and, unless a listener there stops it,
    // to the GPU list.
    void deliver(Screen&);

private:
    bool deliverToClassic(Stage&, const Touch&); // False when it was stopped.
    void deliverToGpu(GpuDisplay&, std::span<const Touch>, bool areTaken = false);
    bool isSecondTap(const Point& place) const; // It follows so soon that nobody has seen what lies there now.

    std::vector<Touch> m_waiting;
    std::vector<Wheel> m_wheels;
    std::vector<Ref<TouchPoint>> m_pressed; // The touches on the GPU list, one for each finger.
    std::vector<Touch> m_lost; // Ends that the GPU list did not hear of. Whoever was pressed there must hear one.
    std::optional<Point> m_tap; // Where a finger was last lifted from the GPU list.
    struct Cover {
        double time;
        Point tap;
    };
    std::optional<Cover> m_cover; // The last window that has opened, and the last tap before.
    Ref<DisplayObject> m_under; // The object under the mouse, on the classic list.
    Ref<DisplayObject> m_down;
};
