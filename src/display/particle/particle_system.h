// An emitter and its particles. It moves on the animation clock, and only after start().

#pragma once

#include "display/animation_clock.h"
#include "display/display_object.h"
#include "display/painter.h"
#include "display/particle/particle_definition.h"

#include <random>

class ParticleSystem final : public DisplayObject, public Animated {
public:
    void construct(const Value& definition, const Ref<Texture>&); // A ParticleDefinition, or its XML.

    void start();
    void stop(bool clears = false); // Particles that are there live on, unless they are cleared.
    void advanceTime(double seconds) override;
    bool isComplete() const override { return m_isDisposed; }
    void dispose() override;
    int numParticles() const { return static_cast<int>(m_particles.size()); }

    void draw(Painter&) override;
    void addBounds(Bounds&, const Matrix&) const override; // The emitter alone, so that a layout does not flicker.
    DisplayObject* hitTest(const Point&) override { return nullptr; }

    // The place where particles start; those that have started stay where they are.
    double emitterX = 0;
    double emitterY = 0;
    double emitAngle = 0; // Radians. At first the definition's angle.

private:
    struct Particle {
        double age, lifespan;
        Point start, place, velocity;
        double radialAcceleration, tangentialAcceleration;
        double angle, turnPerSecond, radius, radiusPerSecond;
        double size, sizePerSecond, rotation, rotationPerSecond;
        double color[4], colorPerSecond[4];
    };
    double spread(const ParticleDefinition::Spread&);
    void emit(double age);
    void advance(Particle&, double seconds) const;

    Ref<ParticleDefinition> m_definition;
    Ref<Texture> m_texture;
    std::vector<Particle> m_particles;
    std::vector<Painter::Corner> m_corners;
    std::vector<std::uint16_t> m_triangles;
    std::minstd_rand m_random; // A generator apart: what is only seen must not change how a fight ends.
    bool m_isEmitting = false;
    bool m_isDisposed = false;
    double m_time = 0; // Seconds since the start.
    double m_due = 0; // Seconds until the next particle.
};

template <>
Class& classOf<ParticleSystem>();
