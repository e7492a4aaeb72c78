#include "engine/world/roadside.h"

REFLECT(Bystander, WorldSprite);
