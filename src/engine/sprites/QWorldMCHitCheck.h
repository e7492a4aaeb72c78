// Strikes at the scene: a barrel that shakes, a bell whose script hears of it. Nothing there loses hit points.

#pragma once

#include "engine/sprites/QGameSprite.h"

class QWorldMCHitCheck {
public:
    // The box, or with x2 and y2 of 0 the point, in the attacker's layer. `place` is one of the world's area records.
    void check(double x, double y, double x2, double y2, const Value& area, const Ref<QGameSprite>& attacker,
        const Value& place, double interval);

private:
    struct Hit {
        Ref<QGameSprite> attacker;
        Value place;
        double time;
        int count;
    };
    std::vector<Hit> m_hits; // The last one of each attacker on each place.
};
