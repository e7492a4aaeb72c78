#include "assets/StoredPicture.h"

#include "display/bitmap.h"
#include "object/bytes.h"

// In front stand the length of the mark, the mark and the width, big-endian; a width of 0 announces a packed picture.
// The pixels follow with alpha first. Nothing is encrypted, whatever the mark says.
static constexpr std::string_view head{ "\0\x0C手动加密", 14 };

static std::string startOf(unsigned width)
{
    std::string start(head);
    for (const int shift : { 24, 16, 8, 0 })
        start += static_cast<char>(width >> shift & 0xFF);
    return start;
}

std::string StoredPicture::pack(const Value& picture)
{
    const auto* bitmap = picture.as<Bitmap>();
    if (!bitmap)
        return startOf(0) + picture.to<Ref<Bytes>>()->data;
    std::string file = startOf(bitmap->width());
    const std::size_t start = file.size();
    file.resize(start + bitmap->pixels.size());
    for (std::size_t index = 0; index < bitmap->pixels.size(); ++index)
        file[start + (index & ~3) + ((index + 1) & 3)] = static_cast<char>(bitmap->pixels[index]);
    return file;
}

Value StoredPicture::unpack(std::string bytes)
{
    try {
        if (!bytes.starts_with(head))
            return Bitmap::decode(bytes);
        std::string_view rest = bytes;
        rest.remove_prefix(head.size());
        unsigned width = 0;
        for (const char byte : rest.substr(0, 4))
            width = width << 8 | static_cast<unsigned char>(byte);
        rest.remove_prefix(std::min<std::size_t>(4, rest.size()));
        if (width == 0)
            return rest.empty() ? nullptr : Value(Bytes::of(std::string(rest)));
        const std::size_t height = rest.size() / 4 / width;
        if (width > Bitmap::largest || height == 0 || height > Bitmap::largest)
            return nullptr;
        const Ref<Bitmap> bitmap = make<Bitmap>(static_cast<int>(width), static_cast<int>(height));
        for (std::size_t index = 0; index < bitmap->pixels.size(); ++index)
            bitmap->pixels[index] = static_cast<unsigned char>(rest[(index & ~3) + ((index + 1) & 3)]);
        return bitmap;
    } catch (const Error&) {
        return nullptr;
    }
}
