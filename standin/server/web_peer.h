// A request over HTTP, and its answer.

#pragma once

#include "server/peer.h"

#include <functional>
#include <optional>

class WebPeer final : public Peer {
public:
    // Gives the answer, or nothing for an address that leads nowhere. `path` goes without what follows a "?".
    using Answer = std::function<std::optional<std::string>(const std::string& path, const std::string& body)>;

    WebPeer(asio::ip::tcp::socket socket, Answer answer) : Peer(std::move(socket)), m_answer(std::move(answer)) { }

private:
    void take(std::string_view bytes) override;

    Answer m_answer;
    std::string m_request;
};
