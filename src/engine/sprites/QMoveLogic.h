// Throws a sprite: it flies in an arc, lands, slides and stops. Jumps, knocks and things that fly are all thrown.
//
// Speeds are units of the world for each sixtieth of a second, positive ahead and downwards. Gravity acts in the air
// and the braking force on the floor, each once in that time.

#pragma once

#include "display/animation_clock.h"
#include "engine/base/GetCurrFPS.h"

class QGameSprite;

class QMoveLogic final : public Object, public Animated {
public:
    static inline Ref<GetCurrFPS> gcfps; // Measures the frames for all of them.

    void construct(const Ref<QGameSprite>&);

    // How a thing that turns in the air does so, in radians: `fr` for each tick, `mr` at most.
    // `isSend`: the update listeners hear of it. A force that is no number is 1.
    void setMovie(double xp, double yp, double gravity, double force, double camera_time = 1, bool autoRotation = false,
        const Value& op = nullptr, bool isSend = false);
    // { px, py, gravity, force }, with a shift { sx, sy }: at once, or with `sye` when the motion has ended. With
    // `frameMoveY` he also crosses the floor, so far in each frame.
    void setMoveObj(const Value& motion, double camera_time = 1, bool autoRotation = false);
    void setS_xy(double sx, double sy, bool sye = true);
    void endS_xy(); // Makes the shift that was put off, unless it still flies.
    void stopMove();
    void stop(); // Only for now: play() goes on.
    void play();
    void dispose();

    // The motion as it was given, at the speeds that it has by now. What is handed back to setMovie() comes from here.
    struct Motion {
        double xp, yp, gravity, force;
    };
    Motion motion() const { return { xp / m_factor, yp / m_factor, m_gravity, m_force }; }
    Value getCurrentObject() const; // The same for a screen of 1536 units.
    void addUpdateListener(const Function& listener); // (motion, sprite)

    double timeScale() const { return m_timeScale; }
    void timeScale(double);
    double worldScale() const { return m_worldScale; }
    void worldScale(double);
    void advanceTime(double) override;

    double xp = 0; // These four are the real ones, by the time's and the world's scale.
    double yp = 0;
    double gravity = 0;
    double force = 0;
    bool isMoveing = false;
    bool isStopMove = true; // The last motion had no speed.
    double camera_time = 1;
    bool autoRotation = false; // Without gravity it flies the way that it points.
    double sx = 0; // The shift that was put off.
    double sy = 0;

private:
    bool isInAir() const;
    void rescale();
    void shift(double sx, double sy, int facing);
    void runPowerFrames();
    void turn();

    QGameSprite* m_sprite = nullptr;
    double m_gravity = 0, m_force = 0; // As they were given.
    double m_timeScale = 1, m_worldScale = 1, m_factor = 1;
    double m_floor = 0; // The height on which it lands.
    double m_across = 0;
    Value m_rotation;
    std::vector<Function> m_listeners;
    double m_powerStart = 0; // When the frame began with which a power sequence did; 0 without one.
};

template <>
Class& classOf<QMoveLogic>();
