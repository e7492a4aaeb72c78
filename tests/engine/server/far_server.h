// The engine's server on the other end of the network, played by a test.

#pragma once

#include "assets/loaded_assets.h"
#include "device/server.h"

class FarServer : public Server {
public:
    explicit FarServer(HandDevice& device) : Server(device)
    {
        onData = [this](Peer& peer) {
            const std::size_t head = peer.received.find("\r\n\r\n");
            const std::size_t length = peer.received.find("Content-Length: ");
            const std::size_t size = length < head ? std::stoul(peer.received.substr(length + 16)) : 0;
            if (head == peer.received.npos || peer.received.size() - head - 4 < size)
                return;
            heads.push_back(peer.received.substr(0, head));
            posts.push_back(peer.received.substr(head + 4));
            peer.received.clear();
            if (const std::optional<std::string> text = answer ? answer(posts.back()) : std::nullopt)
                peer.send("HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(text->size()) + "\r\n\r\n" + *text);
            else
                peer.socket.close();
        };
    }

    std::function<std::optional<std::string>(const std::string& post)> answer; // Nothing: it hangs up.
    std::vector<std::string> posts;
    std::vector<std::string> heads;
};
