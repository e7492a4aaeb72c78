// A finger on a device, led by a line of steps.

#pragma once

#include "device/hand/hand_device.h"
#include "display/geometry.h"

#include <sstream>

class Finger {
public:
    explicit Finger(HandDevice& device) : m_device(device) { }

    // "p10,10 m30,10 u": press, moves and the lift at the last place, each in a frame. "." waits one.
    void play(const std::string& gesture)
    {
        std::istringstream steps(gesture);
        for (std::string step; steps >> step;) {
            if (step == ".") {
                m_device.step();
                continue;
            }
            if (step.size() > 1)
                std::sscanf(step.c_str() + 1, "%lf,%lf", &m_place.x, &m_place.y);
            touch(step[0] == 'p'     ? Touch::Phase::Began
                    : step[0] == 'm' ? Touch::Phase::Moved
                                     : Touch::Phase::Ended,
                m_place);
        }
    }
    void touch(Touch::Phase phase, const Point& place, int finger = 0)
    {
        m_device.input(Touch{ finger, phase, place.x, place.y });
        m_device.step();
    }

private:
    HandDevice& m_device;
    Point m_place;
};
