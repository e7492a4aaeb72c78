// Numbers on the wire: the highest byte first.

#pragma once

#include "object/object.h"

#include <bit>
#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>

// What a peer sent can't be read. The connection it came on can't be trusted any further.
struct DamagedData : Error {
    using Error::Error;
};

template <std::integral T>
void appendNumber(std::string& bytes, T number)
{
    for (int shift = 8 * (sizeof(T) - 1); shift >= 0; shift -= 8)
        bytes += static_cast<char>(static_cast<std::make_unsigned_t<T>>(number) >> shift);
}

inline std::string_view takeBytes(std::string_view& bytes, std::size_t count)
{
    if (count > bytes.size())
        throw DamagedData(
            std::to_string(count) + " bytes are announced, " + std::to_string(bytes.size()) + " are left");
    const std::string_view taken = bytes.substr(0, count);
    bytes.remove_prefix(count);
    return taken;
}

template <std::integral T>
T takeNumber(std::string_view& bytes)
{
    std::make_unsigned_t<T> number = 0;
    for (const char byte : takeBytes(bytes, sizeof(T)))
        number = static_cast<decltype(number)>(number << 8 | static_cast<unsigned char>(byte));
    return static_cast<T>(number);
}
