#include "assets/StoredPicture.h"

#include "display/bitmap.h"
#include "object/bytes.h"
#include "wire/numbers.h"

#include <bit>
#include <cstring>

// The head is the mark's length, the mark and the width, big-endian; a width of 0 announces a packed picture.
// The pixels follow with alpha first. Nothing is encrypted, whatever the mark says.
static constexpr std::string_view head{ "\0\x0C手动加密", 14 };

static std::string startOf(unsigned width)
{
    std::string start(head);
    appendNumber(start, width);
    return start;
}

// Each pixel's bytes change places: alpha comes first, or last again.
static void turn(const void* from, void* to, std::size_t length, int bits)
{
    for (std::size_t index = 0; index + 4 <= length; index += 4) {
        std::uint32_t pixel;
        std::memcpy(&pixel, static_cast<const char*>(from) + index, 4);
        pixel = std::rotl(pixel, bits);
        std::memcpy(static_cast<char*>(to) + index, &pixel, 4);
    }
}

std::string StoredPicture::pack(const Value& picture)
{
    const auto* bitmap = picture.as<Bitmap>();
    if (!bitmap)
        return startOf(0) + picture.to<Ref<Bytes>>()->data;
    std::string file = startOf(bitmap->width());
    const std::size_t start = file.size();
    file.resize(start + bitmap->pixels.size());
    turn(bitmap->pixels.data(), file.data() + start, bitmap->pixels.size(), 8);
    return file;
}

Value StoredPicture::unpack(std::string bytes)
{
    try {
        if (!bytes.starts_with(head))
            return Bitmap::decode(bytes);
        std::string_view rest = bytes;
        rest.remove_prefix(head.size());
        const auto width = takeNumber<std::uint32_t>(rest);
        if (width == 0)
            return rest.empty() ? nullptr : Value(make<Bytes>(std::string(rest)));
        const std::size_t height = rest.size() / 4 / width;
        if (width > Bitmap::largest || height == 0 || height > Bitmap::largest)
            return nullptr;
        const Ref<Bitmap> bitmap = make<Bitmap>(static_cast<int>(width), static_cast<int>(height));
        turn(rest.data(), bitmap->pixels.data(), bitmap->pixels.size(), -8);
        return bitmap;
    } catch (const Error&) {
        return nullptr;
    }
}
