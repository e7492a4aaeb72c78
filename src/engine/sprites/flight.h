// Where a throw ends, without throwing anybody.

#pragma once

#include "object/class.h"

struct Flight {
    double len_num = 0; // The distance,
    int num = 0; // and the number of steps until the floor. One that never comes down ends after a minute.

    Value toValue() const { return record({ { "len_num", len_num }, { "num", num } }); }
};

// The height is negative above the floor. Each step adds the gravity to the vertical speed.
inline Flight flightOf(double height, double px, double py, double gravity)
{
    constexpr int longest = 60 * 60;
    Flight flight;
    height = std::min(height, 0.0);
    do {
        height += py;
        py += gravity;
        flight.len_num += px;
        ++flight.num;
    } while (height < 0 && flight.num < longest);
    return flight;
}
