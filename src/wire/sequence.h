// The sequence numbers by which the server knows the client's requests, and the numbers of its hosts.

#pragma once

#include <cstdint>

// Both ends start from one seed and take the same steps. It visits every number but 0, which it never leaves.
inline std::int32_t nextSequenceNumber(std::int32_t last)
{
    auto number = static_cast<std::uint32_t>(last);
    number ^= number << 13;
    number ^= number >> 17;
    number ^= number << 5;
    return static_cast<std::int32_t>(number);
}
