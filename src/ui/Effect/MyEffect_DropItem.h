// Lets something hop away and settle, each hop lower and shorter than the one before. Whoever tweens `x` from 0 to
// `endOffsetX` moves it.

#pragma once

#include "display/display_object.h"

class MyEffect_DropItem final : public Object {
public:
    // The first hop rises to `startMY` at `startMX`; each further one lacks these shares of it.
    void initialize(int startMX, int startMY, double decayMX = 0.3, double decayMY = 0.4, int decayTime = 3);
    void dispose() { m_hops.clear(); }

    void setTarget(const Ref<DisplayObject>& target); // The target starts where it is.
    double x() const { return m_x; }
    void x(double);
    int endOffsetX() const { return m_end; }

private:
    struct Hop {
        int half; // Half the hop's width; negative to the left.
        int height;
        int start;
    };

    double heightAt(double x) const;

    std::vector<Hop> m_hops;
    int m_end = 0;
    double m_x = 0;
    Ref<DisplayObject> m_target;
    int m_startX = 0;
    int m_startY = 0;
};

template <>
Class& classOf<MyEffect_DropItem>();
