// How an emitter's particles look and move, as particle designers write it down in XML.

#pragma once

#include "display/blend_mode.h"
#include "display/geometry.h"

class ParticleDefinition final : public Object {
public:
    // Throws an Error for what is no such definition. Missing elements count 0.
    static Ref<ParticleDefinition> parse(std::string_view xml);

    struct Spread { // Each particle gets a value that lies at most `variance` away from `value`.
        double value = 0;
        double variance = 0;
    };
    struct Color {
        Spread red, green, blue, alpha; // 0 to 1
    };

    int maxParticles = 0;
    double duration = -1; // Seconds of emission; below 0 without end.
    Spread lifespan; // Seconds
    Spread angle; // Radians, clockwise from the right.
    Point positionVariance;
    Spread startSize, endSize; // Units
    Spread startRotation, endRotation;
    Color startColor, endColor;

    // Thrown from the emitter and pulled at ...
    Spread speed;
    Point gravity;
    Spread radialAcceleration, tangentialAcceleration;
    // ... or on circles around it.
    bool isCircling = false;
    Spread startRadius, endRadius;
    Spread turnPerSecond;

    const BlendMode* blend = &BlendMode::normal();

    static constexpr int mostParticles = 8192;
};

template <>
Class& classOf<ParticleDefinition>();
