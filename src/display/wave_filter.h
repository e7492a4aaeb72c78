// Moves the pixels of a node like a picture under water. It goes on by itself for as long as it is drawn.

#pragma once

#include "display/filter.h"

class WaveFilter final : public Filter {
public:
    // Ripples that run across the node. `length`: how far they move a pixel at most, against the larger side of the
    // node. `frequency`: how many pass in a second. `ripples`: how close they are; 6 is one across the node. Degrees.
    void addLinear(double length = 0.01, double frequency = 0.5, double ripples = 50, double angle = 30);
    // Rings around a point (0 to 1 both ways), which are as high as wide for a `ratio` of 1, and fade on their way.
    void addRadial(double length = 0.02, double frequency = 5, double ripples = 60, double fading = 5,
        const Point& center = { 0.3, 0.3 }, double ratio = 1);

    double margin(const Rectangle& box) const override;
    std::vector<Pass> passes(double) const override;

private:
    struct Source {
        double length, frequency, ripples, fading;
        Point place; // The center, or the direction.
        double ratio;
    };
    std::vector<Source> m_sources;
};
