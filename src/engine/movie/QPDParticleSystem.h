// A particle emitter in a clip. It moves, and what it has emitted stays where it is.

#pragma once

#include "device/timers.h"
#include "display/container.h"
#include "display/particle/particle_system.h"
#include "engine/movie/IDisplay.h"

class QPDParticleSystem final : public Sprite, public IDisplay {
public:
    // The name ends in "粒子_" and that of a definition; the library's name and "_" may stand before that one.
    void construct(const Value& library, const Text& mcName);
    void dispose() override;

    void start();
    void stop(); // Its particles live on. The emitter goes after 3 seconds, unless it starts again.

    double x() const override { return m_place.x; }
    void x(double) override;
    double y() const override { return m_place.y; }
    void y(double) override;
    double rotation() const override { return m_angle; } // The direction in which it emits.
    void rotation(double) override;
    using DisplayObject::scaleX;
    void scaleX(double) override; // Scales the particles; the emitter keeps its place.
    using DisplayObject::scaleY;
    void scaleY(double) override;

    Value libObj; // Null when there is no such definition. Then it shows nothing.

private:
    void enter();
    void leave();
    void create();
    void end();
    void move();
    void place();

    Value m_definition;
    Ref<ParticleSystem> m_emitter; // Null while it is off the stage.
    bool m_isStopped = false;
    bool m_isNew = true; // True: it has no place yet from which it could glide.
    Timer m_ending;
    Timer m_moving;
    Point m_place;
    double m_angle = 0;
};

template <>
Class& classOf<QPDParticleSystem>();
