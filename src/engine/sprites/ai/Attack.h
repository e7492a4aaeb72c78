// A blow that an AI can choose, and how far it reaches: the areas of the clip's frames tell.

#pragma once

#include "object/map.h"

#include <limits>
#include <memory>
#include <vector>

class BasicPerson;

struct Attack {
    Text label;
    int cd = 0; // Milliseconds until it is ready again; 0: it always is.
    double pcd = std::numeric_limits<double>::quiet_NaN(); // When it was used last.
    Ref<Map> area; // All that it strikes, in the clip: { x, y, x2, y2, w, h }. Null: nothing, so nobody chooses it.
    double minX = 0, maxX = 0; // Its near and its far end, from the fighter's side, in the clip.
    bool isFar = false;
    bool isCross = false; // It reaches the other line of the floor.

    double moveW() const { return maxX - minX; }
    void add(const Value& strike, double halfWidth);
};

using Attacks = std::vector<std::shared_ptr<Attack>>;

Attacks attacksFrom(const Text& labels, const Text& pauses); // "轻拳|重拳", "500|1200"
bool measure(const Attacks&, BasicPerson&); // False while his clip has no areas.
