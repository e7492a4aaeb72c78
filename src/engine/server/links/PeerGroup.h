// Devices that find each other by the name of a group, and exchange messages. Who they are is what the group says,
// never what stands in a message.

#pragma once

#include <functional>
#include <string>
#include <string_view>

class PeerGroup {
public:
    virtual ~PeerGroup() = default;
    virtual const std::string& id() const = 0; // This device's own.
    virtual bool send(const std::string& peer, std::string_view bytes) = 0; // False if it is not there.
    virtual void close() = 0; // Nobody hears of it any more. May be called by a callback.

    std::function<void()> onJoin;
    std::function<void(const std::string& peer)> onPeer;
    std::function<void(const std::string& peer)> onPeerGone;
    std::function<void(const std::string& peer, std::string_view bytes)> onMessage;
    std::function<void()> onNetworkChange;
};
