// Keeps a number of small clips drifting across an area of a scene. Who leaves it comes in again on the other side.

#pragma once

#include "display/animation_clock.h"
#include "display/container.h"

class QMovieClip;

class AnimationParticleLogic final : public Sprite, public Animated {
public:
    static constexpr int mostParticles = 1000;

    // The area: { x, y, w, h, id: its name, oi: "clip;clip:library", pnum: how many, mins, maxs: their scales, xminp,
    // xmaxp, yminp, ymaxp: their speeds, initP, dp: the sides where they come and go, "u", "d", "l" or "r", ia: they
    // are everywhere from the start }. Whatever else it says of a display holds, too.
    void construct(const Value& area, const Value& library);
    void dispose() override;
    void advanceTime(double seconds) override;

    void start() { m_isStopped = false; }
    void stop() { m_isStopped = true; } // They stay where they are.

    int pnum() const { return m_count; }
    void pnum(int); // When there are to be fewer, some do not come back.
    // The ends of the ranges; one that is not a number is that of the other end.
    double mins() const { return m_scale.least; }
    void mins(double);
    double maxs() const { return m_scale.greatest; }
    void maxs(double);
    double xminp() const { return m_speedX.least; }
    void xminp(double);
    double xmaxp() const { return m_speedX.greatest; }
    void xmaxp(double);
    double yminp() const { return m_speedY.least; }
    void yminp(double);
    double ymaxp() const { return m_speedY.greatest; }
    void ymaxp(double);

private:
    struct Range {
        double least = std::numeric_limits<double>::quiet_NaN();
        double greatest = std::numeric_limits<double>::quiet_NaN();
        double draw(double usualLeast, double usualGreatest) const;
    };
    struct Particle {
        Ref<QMovieClip> clip;
        Point speed;
    };
    struct Kind {
        Value library;
        Text clip;
    };

    void add();
    void place(Particle&, bool isAnywhere);
    bool hasLeft(const Particle&) const;
    void drawSpeeds();

    Point m_size;
    Text m_entry, m_exit;
    std::vector<Kind> m_kinds;
    std::vector<Particle> m_particles;
    int m_count = 0;
    Range m_scale, m_speedX, m_speedY;
    bool m_isSpread = false; // The first ones are everywhere.
    bool m_isStopped = false;
};

template <>
Class& classOf<AnimationParticleLogic>();
