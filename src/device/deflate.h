// Packed data: streams of zlib.

#pragma once

#include <string>
#include <string_view>

std::string deflate(std::string_view bytes);
// Throws an Error on damaged bytes and on more than `most` that come out of them.
std::string inflate(std::string_view packed, std::size_t most = std::size_t(1) << 30);
