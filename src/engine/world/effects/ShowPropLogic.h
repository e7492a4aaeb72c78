// Throws what somebody drops, and watches whether the player's sprite comes to it.

#pragma once

#include "engine/world/effects/QProp.h"

class WorldSprite;

class ShowPropLogic final : public Object {
public:
    static Ref<ShowPropLogic> getInstance();

    void show(const Ref<WorldSprite>& sprite, const Value& items); // Nothing without a sprite of the player's.

private:
    void onMove();

    std::vector<Ref<QProp>> m_waiting;
};

template <>
Class& classOf<ShowPropLogic>();
