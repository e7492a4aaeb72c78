#pragma once

#include "device/network.h"

#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>

class Device;

class TcpConnection final : public Connection {
public:
    // `lookUps` counts the names that are being looked up.
    TcpConnection(Device&, asio::io_context&, int& lookUps, const std::string& host, int port);
    TcpConnection(Device&, asio::ip::tcp::socket); // Somebody else has made it.
    ~TcpConnection() override { close(); }

    bool isConnected() const override;
    void write(std::string_view bytes) override;
    void close() override;

private:
    struct Link;
    std::weak_ptr<Link> m_link; // The system's work keeps it, and ends with the device.
};
