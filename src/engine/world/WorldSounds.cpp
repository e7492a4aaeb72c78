#include "engine/world/WorldSounds.h"

bool WorldSounds::modifyAroundSoundObj(const Value&, double) { return false; }
