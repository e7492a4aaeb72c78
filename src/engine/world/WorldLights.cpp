#include "engine/world/WorldLights.h"

#include "display/display_object.h"
#include "object/map.h"

void WorldLights::removeLightShadow(const Value& light)
{
    if (const Ref<Map> shadows = light["sd"].as<Map>())
        for (const auto& [sprite, shadow] : *shadows)
            if (auto* image = shadow["si"].as<DisplayObject>())
                image->removeFromParent(true);
    light.set("sd", nullptr);
}

void WorldLights::flushShadowPosition() { }
