#include "engine/world/WorldAreas.h"

void WorldAreas::checkIco(const Value&, double) { }
