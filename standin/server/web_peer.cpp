#include "server/web_peer.h"

#include "object/text.h"
#include "wire/numbers.h"

#include <charconv>

static constexpr std::size_t longestHead = 16 << 10;
static constexpr std::size_t longestBody = 8 << 20;

static std::string decodeAddress(std::string_view address)
{
    std::string decoded;
    for (std::size_t at = 0; at < address.size(); ++at) {
        unsigned char code = 0;
        if (address[at] == '%' && at + 2 < address.size()
            && std::from_chars(&address[at + 1], &address[at + 1] + 2, code, 16).ptr == &address[at + 1] + 2) {
            decoded += static_cast<char>(code);
            at += 2;
        } else {
            decoded += address[at];
        }
    }
    return decoded;
}

static std::size_t bodyLength(const Text& head)
{
    static constexpr std::string_view name = "\r\ncontent-length:";
    const std::string lower = head.toLower().string();
    const std::size_t place = lower.find(name);
    if (place == lower.npos)
        return 0;
    const std::size_t start = lower.find_first_not_of(' ', place + name.size());
    std::size_t length = longestBody + 1;
    std::from_chars(lower.data() + std::min(start, lower.size()), lower.data() + lower.size(), length);
    return length;
}

void WebPeer::take(std::string_view bytes)
{
    m_request += bytes;
    const std::size_t headLength = m_request.find("\r\n\r\n");
    if (std::min(headLength, m_request.size()) > longestHead)
        throw DamagedData("the head of a request is too long");
    if (headLength == m_request.npos)
        return;
    const std::string head = m_request.substr(0, headLength);
    const std::size_t length = bodyLength(head);
    if (length > longestBody)
        throw DamagedData("the body of a request is too long");
    if (m_request.size() < headLength + 4 + length)
        return;

    const std::size_t start = std::min(head.find(' '), head.size() - 1) + 1;
    const std::string path = decodeAddress(head.substr(start, head.find_first_of(" ?\r", start) - start));
    const auto answer = m_answer(path, m_request.substr(headLength + 4, length));
    m_request.clear();
    send(answer ? "HTTP/1.1 200 OK\r\n" : "HTTP/1.1 404 Not Found\r\n");
    send("Connection: close\r\nContent-Length: " + std::to_string(answer ? answer->size() : 0) + "\r\n\r\n");
    if (answer)
        send(*answer);
    hangUpAfterSending();
}
