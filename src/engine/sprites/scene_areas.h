// The areas of a scene's layer, a map from their names to one or several each. The last ones come first.

#pragma once

#include "object/class.h"

inline void forSceneAreas(const Value& layer, const std::function<void(const Text& name, const Value& area)>& action)
{
    const Ref<Map> areas = layer.as<Map>();
    if (!areas)
        return;
    for (const auto& [name, entry] : *areas) {
        const auto* several = entry.as<List>();
        const std::vector<Value> all = several ? several->items : std::vector<Value>{ entry };
        for (auto area = all.rbegin(); area != all.rend(); ++area)
            action(name.toText(), *area);
    }
}
