#include "engine/world/QWorld.h"

#include "engine/base/running_world.h"
#include "object/statics.h"

REFLECT(QWorld, Object, instance);

Value runningWorld;
Value& QWorld::instance = runningWorld;
static const Statics statics(Lifetime::Restart, runningWorld);
