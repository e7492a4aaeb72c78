#include "wire/frames.h"

#include "wire/numbers.h"

std::string frameToServer(std::int32_t sequenceNumber, int command, std::string_view payload)
{
    std::string frame;
    frame.reserve(payload.size() + 10);
    appendNumber(frame, static_cast<std::int32_t>(payload.size() + 6));
    appendNumber(frame, sequenceNumber);
    appendNumber(frame, static_cast<std::uint16_t>(command));
    return frame.append(payload);
}

std::string frameToClient(int command, std::string_view payload)
{
    std::string frame;
    frame.reserve(payload.size() + 6);
    appendNumber(frame, static_cast<std::int32_t>(payload.size() + 2));
    appendNumber(frame, static_cast<std::uint16_t>(command));
    return frame.append(payload);
}

std::optional<std::string> FrameReader::next()
{
    std::string_view rest = std::string_view(m_bytes).substr(m_start);
    if (rest.size() >= 4) {
        const auto length = takeNumber<std::int32_t>(rest);
        if (length < m_shortest || length > longest)
            throw DamagedData("a frame of " + std::to_string(length) + " bytes");
        if (rest.size() >= static_cast<std::size_t>(length)) {
            m_start += 4 + length;
            return std::string(rest.substr(0, length));
        }
    }
    m_bytes.erase(0, m_start); // One erasure serves all frames that a chunk completed.
    m_start = 0;
    return std::nullopt;
}

void FrameReader::clear()
{
    m_bytes.clear();
    m_start = 0;
}
