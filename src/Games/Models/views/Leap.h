// How a number leaps off whoever is hurt: up and aside, and down again after half a second.

#pragma once

#include "display/display_object.h"
#include "object/random.h"

struct Leap {
    double vx = 0, vy = 0, ay = 0; // Units a frame

    static Leap any()
    {
        const double up = 5 + 5 * Random::next();
        return { 1 + Random::next(), -up, up / 15 };
    }
    void carry(DisplayObject& number) // One frame
    {
        number.x(number.x() + vx);
        number.y(number.y() + vy);
        vy += ay;
    }
};
