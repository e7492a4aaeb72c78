// A picture as threads hand it over: width and height in four bytes each, the highest first, then alpha, red, green and
// blue of each pixel, row by row.

#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

struct RawPicture {
    static std::optional<RawPicture> read(std::string_view bytes); // Nothing if there are fewer pixels than it says.

    const unsigned char* row(std::uint32_t y) const { return pixels + std::size_t(y) * width * 4; }

    // These throw an Error, and give nothing once it is not wanted any more.
    using IsWanted = std::function<bool()>;
    std::string toPng(bool isSmall, const IsWanted&) const; // A small file takes longer.
    std::string toJpeg(int quality, const IsWanted&) const; // 1 to 100
    std::string toJpegXr(int quantisation, const IsWanted&) const; // 1 loses nothing, 255 nearly all.

    std::uint32_t width;
    std::uint32_t height;
    const unsigned char* pixels; // In the bytes that were read.
};
