// Colours that run into each other, for pictures that are computed.

#pragma once

#include <algorithm>
#include <vector>

struct Gradient {
    struct Stop {
        double place; // Stops come in rising order of their places.
        unsigned color; // 0xAARRGGBB
    };
    std::vector<Stop> stops;

    unsigned at(double place) const // Beyond the ends their colour goes on.
    {
        const auto next = std::ranges::upper_bound(stops, place, {}, &Stop::place);
        if (next == stops.begin() || next == stops.end())
            return next == stops.begin() ? next->color : stops.back().color;
        const Stop& last = *(next - 1);
        const double share = (place - last.place) / (next->place - last.place);
        unsigned color = 0;
        for (const int shift : { 0, 8, 16, 24 }) {
            const double from = last.color >> shift & 0xFF, to = next->color >> shift & 0xFF;
            color |= static_cast<unsigned>(from + (to - from) * share + 0.5) << shift;
        }
        return color;
    }
};
