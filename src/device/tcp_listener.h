/*
 * Accepts TCP connections on a port of the system's choosing until it is destroyed.
 */
#pragma once

#include "device/network.h"

#include <asio/io_context.hpp>

class Device;

class TcpListener final : public Listener {
public:
    TcpListener(Device&, asio::io_context&);
    ~TcpListener() override;
    int port() const override;

private:
    struct Link;
    std::shared_ptr<Link> m_link;
};
