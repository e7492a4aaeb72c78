// The root of the classic list, which lies in front of the GPU display: for what must show before, beside or instead
// of it. Its layers are in design units; unlike the GPU display they are centred on the device.

#pragma once

#include "display/container.h"

class LayerManager final : public Object {
public:
    static Ref<LayerManager> getInstence();

    void init(const Ref<Stage>& stage);
    // A loading view or the logo has this name on the lower layer. It hides the GPU display, and takes every touch:
    // what the player must see meanwhile opens on the classic list.
    static constexpr const char* cover = "cover";
    static bool isCovered();

    void onResizeF(); // Fits the layers to the device, as Config has computed it.
    void onFitToScreen(const Ref<DisplayObject>& target, double width = 0, double height = 0); // Fills the shown width.
    void onClearAllF();
    void destroyF();

    static inline bool fit = true; // False leaves the layers in the corner when the stage covers the device.
    Ref<Stage> stage;
    Ref<Sprite> viewLayer;
    Ref<Sprite> topLayer;
};

template <>
Class& classOf<LayerManager>();
