// The machine's network, worked on the one thread.

#pragma once

#include "device/http_transfers.h"

#include <asio/io_context.hpp>

class Internet : public Network {
public:
    explicit Internet(Device& device) : m_device(device), m_http(device) { }

    std::unique_ptr<Connection> connect(const std::string& host, int port) override;
    std::unique_ptr<Listener> listen() override;
    std::unique_ptr<Multicast> join(const std::string& group, int port) override;
    std::unique_ptr<LocalChannel> openChannel(const std::string& name) override;
    std::unique_ptr<Transfer> request(HttpRequest request) override { return m_http.start(std::move(request)); }
    std::vector<NetworkInterface> interfaces() const override;
    bool poll() override;
    bool isLookingUp() const { return m_lookUps > 0; }

private:
    Device& m_device;
    int m_lookUps = 0;
    asio::io_context m_context;
    HttpTransfers m_http;
};
