// Keeps the map of waves that a layer of water needs. Layers of one size share it.

#pragma once

#include "display/animation_clock.h"
#include "display/texture.h"

class QDisplacementMapFilter final : public Object, public Animated {
public:
    // `layer` says in its `op` how many waves there are (`wn`).
    void construct(
        const Ref<Object>& display, const Value& layer, const Value& width = nullptr, const Value& height = nullptr);
    void start();
    void dispose();
    void advanceTime(double) override { }
    Ref<Texture> map() const { return m_map; }

    static void disposeAll();

private:
    Ref<Texture> m_map;
};

template <>
Class& classOf<QDisplacementMapFilter>();
