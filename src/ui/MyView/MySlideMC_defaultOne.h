// A plain row of a list: its sprite, and what its owner wants to remember with it.

#pragma once

#include "display/container.h"

class MySlideMC_defaultOne final : public Sprite {
public:
    void initF(const Ref<DisplayObject>& sprite);
    void destroyF() { dispose(); } // Destroys the sprite and all that was stored, too.
    void dispose() override;

    void setValue(const Text& key, const Value& value);
    Value getValue(const Text& key) const { return values ? values->get(key) : Value(nullptr); }

    Ref<DisplayObject> sprBack;
    Ref<Map> values; // Null until the first one is stored.
};

template <>
Class& classOf<MySlideMC_defaultOne>();
