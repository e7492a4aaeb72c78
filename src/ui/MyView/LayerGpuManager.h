// The root of the GPU display, which creates it when it starts: a layer for screens and one above it for pop-ups.

#pragma once

#include "display/container.h"

class LayerGpuManager final : public Sprite {
public:
    static Ref<LayerGpuManager> instance; // Null until the GPU display is up.

    void construct();
    void destroyF(); // Releases what is on the layers; they stay.
    DisplayObject* hitTest(const Point& local) override; // Itself where nothing else is touched, if somebody listens.

    Ref<Sprite> LayerView = make<Sprite>();
    Ref<Sprite> LayerTop = make<Sprite>();
};

template <>
Class& classOf<LayerGpuManager>();
