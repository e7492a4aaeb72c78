// How the engine makes textures.

#pragma once

#include "display/render_texture.h"

class QTexture : public Object {
public:
    // The other settings of pictures are the display's own; `callback` hears when the texture is there: at once.
    static Ref<Texture> fromBitmapData(const Ref<Bitmap>& bitmap, bool mipmaps = false,
        bool optimizeForRendering = false, double scale = 1, const Text& format = "bgra", bool forcePotTexture = false,
        const Function& callback = nullptr);
};

// One to draw into, which knows when a lost context has emptied it.
class QRenderTexture final : public RenderTexture {
public:
    bool isDispose() const { return isLost(); }
};

template <>
Class& classOf<QTexture>();
template <>
Class& classOf<QRenderTexture>();
