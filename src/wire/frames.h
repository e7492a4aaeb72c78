// Frames on the stream between client and server: a length of four bytes, then as many bytes.

#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

std::string frameToServer(std::int32_t sequenceNumber, int command, std::string_view payload);
std::string frameToClient(int command, std::string_view payload);

class FrameReader {
public:
    static constexpr std::int32_t longest = 8 << 20; // All tables together have less than one million bytes.

    explicit FrameReader(std::int32_t shortest) : m_shortest(shortest) { }

    void add(std::string_view bytes) { m_bytes += bytes; }
    std::optional<std::string> next(); // The next frame without its length. Throws DamagedData if that can't be.
    void clear();

private:
    std::int32_t m_shortest;
    std::string m_bytes;
    std::size_t m_start = 0; // The start of what was not yet taken.
};
