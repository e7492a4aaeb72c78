#include "shell/Tool_BitmapData.h"

#include "display/quad.h"
#include "wire/numbers.h"

REFLECT(Tool_BitmapData, Object, on裁剪边缘透明, on变为ByteArray, on生成BD_FromBytes, on生成NewBD_FromBDScale);

Ref<Bitmap> Tool_BitmapData::on裁剪边缘透明(const Value& picture)
{
    const auto* image = picture.as<Image>();
    const Ref<Bitmap> bitmap = image && image->texture() ? image->texture()->root()->bitmap() : picture.as<Bitmap>();
    if (!bitmap)
        return nullptr;
    const Rectangle bounds = bitmap->visibleBounds();
    return bitmap->part(static_cast<int>(bounds.x), static_cast<int>(bounds.y), static_cast<int>(bounds.width) + 1,
        static_cast<int>(bounds.height) + 1);
}

Ref<Bytes> Tool_BitmapData::on变为ByteArray(const Ref<Bitmap>& bitmap)
{
    const Ref<Bytes> bytes = make<Bytes>();
    bytes->data.reserve(8 + bitmap->pixels.size());
    appendNumber(bytes->data, bitmap->width());
    appendNumber(bytes->data, bitmap->height());
    for (int y = 0; y < bitmap->height(); ++y)
        for (int x = 0; x < bitmap->width(); ++x)
            appendNumber(bytes->data, bitmap->pixel(x, y));
    return bytes;
}

Ref<Bitmap> Tool_BitmapData::on生成BD_FromBytes(const Ref<Bytes>& bytes)
{
    std::string_view rest = bytes->data;
    rest.remove_prefix(std::clamp<std::size_t>(bytes->position, 0, rest.size()));
    if (rest.size() < 8)
        return nullptr;
    const auto width = takeNumber<std::uint32_t>(rest), height = takeNumber<std::uint32_t>(rest);
    const bool isPossible = width > 0 && width <= Bitmap::largest && height > 0 && height <= Bitmap::largest;
    if (!isPossible || rest.size() / 4 < std::size_t(width) * height)
        return nullptr;
    const Ref<Bitmap> bitmap = make<Bitmap>(int(width), int(height));
    for (int y = 0; y < bitmap->height(); ++y)
        for (int x = 0; x < bitmap->width(); ++x)
            bitmap->pixel(x, y, takeNumber<std::uint32_t>(rest));
    bytes->position = static_cast<int>(bytes->data.size() - rest.size());
    return bitmap;
}

Ref<Bitmap> Tool_BitmapData::on生成NewBD_FromBDScale(const Ref<Bitmap>& bitmap, double scale)
{
    return bitmap->scaled(static_cast<int>(bitmap->width() * scale), static_cast<int>(bitmap->height() * scale), false);
}
