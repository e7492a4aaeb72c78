// Breaks a clip into its parts: they fly off, spin, bounce on the clip's floor and fade. The clip goes with the last
// one.
//
//     make<ApartLogic>(clip, 30, -50)->start();

#pragma once

#include "engine/movie/QMovieClip.h"

class ApartLogic final : public Object, public Animated {
public:
    // The speeds are those of the fastest part, for each frame of the display.
    void construct(const Ref<QMovieClip>& clip, double xp = 0, double yp = 0);
    void start();
    void advanceTime(double seconds) override;

private:
    struct Part {
        Ref<DisplayObject> display;
        Point speed;
        double launch; // The vertical speed at first, with which it bounces.
        double spin;
        double fade;
        double floor;
        bool isFading = false;
    };
    void prepare(const Ref<DisplayObject>& part, const Point& speed, double floor);

    Ref<QMovieClip> m_clip;
    std::vector<Part> m_parts;
};

template <>
Class& classOf<ApartLogic>();
