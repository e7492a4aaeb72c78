#include "engine/world/QWorld.h"

#include "object/statics.h"

REFLECT(QWorld, Object, instance);

Value QWorld::instance = nullptr;
static const Statics statics(Lifetime::Restart, QWorld::instance);
