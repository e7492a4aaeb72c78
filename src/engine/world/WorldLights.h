// The part of a world that knows its lights: those that shine through the dark of a scene, and those that throw
// shadows.

#pragma once

#include "object/list.h"

class QWorld;

class WorldLights {
public:
    // Lights that throw shadows: { o: its record in the clip, zm: the clip, x, y, lr: its place and reach on the floor,
    // sd: the shadows by their sprites }.
    Ref<List> lightShadowV = list();
    void removeLightShadow(const Value& light); // Disposes of its shadows.
    void flushShadowPosition(); // Places and lights have changed.

protected:
    explicit WorldLights(QWorld& world) : m_world(world) { }

private:
    [[maybe_unused]] QWorld& m_world;
};
