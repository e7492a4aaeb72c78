#include "engine/movie/QTexture.h"

REFLECT(QTexture, Object, fromBitmapData);
REFLECT(QRenderTexture, RenderTexture, readonly(isDispose));

Ref<Texture> QTexture::fromBitmapData(
    const Ref<Bitmap>& bitmap, bool mipmaps, bool, double scale, const Text&, bool, const Function& callback)
{
    const Ref<Texture> texture = Texture::fromBitmap(bitmap, mipmaps, scale);
    if (callback)
        callback(texture);
    return texture;
}
