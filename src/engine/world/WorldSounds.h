// The part of a world that is heard: sounds that come from places, and steps on the ground.

#pragma once

#include "object/list.h"

class QWorld;

class WorldSounds {
public:
    // The clip of this source has moved. False when the world does not play it.
    bool modifyAroundSoundObj(const Value& source, double delay = 1);

protected:
    explicit WorldSounds(QWorld& world) : m_world(world) { }

private:
    [[maybe_unused]] QWorld& m_world;
};
