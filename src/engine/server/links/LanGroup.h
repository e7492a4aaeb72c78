// Devices of one network, and programs of one machine. Each calls out its place to all others; one of two then connects
// to the other. Everything is encrypted with the code that they share: who does not know it is never heard.

#pragma once

#include "device/network.h"
#include "device/timers.h"
#include "engine/server/links/PeerGroup.h"

#include <map>

class LanGroup final : public PeerGroup, public std::enable_shared_from_this<LanGroup> {
public:
    static std::shared_ptr<PeerGroup> join(const std::string& name, const std::string& code);

    const std::string& id() const override { return m_id; }
    bool send(const std::string& peer, std::string_view bytes) override;
    void close() override;

private:
    struct Peer;

    LanGroup(const std::string& name, const std::string& code);
    void open();
    void callOut();
    void hear(std::string_view call, const std::string& host);
    void add(std::unique_ptr<Connection>, const std::string& host, const std::string& expected);
    void take(const std::shared_ptr<Peer>&, std::string_view bytes);
    void takeMessage(const std::shared_ptr<Peer>&, std::string message);
    void write(Peer&, std::string_view message);
    void drop(const std::shared_ptr<Peer>&);
    void check();

    std::string m_id;
    std::string m_key;
    std::unique_ptr<Listener> m_listener;
    std::unique_ptr<Multicast> m_calls;
    std::vector<std::shared_ptr<Peer>> m_peers;
    std::map<std::string, double> m_unreachable; // Addresses, and when they did not answer.
    std::string m_interfaces;
    double m_lastCall = 0;
    Timer m_start;
    Timer m_check;
};
