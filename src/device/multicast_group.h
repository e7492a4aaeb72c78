#pragma once

#include "device/network.h"

#include <asio/io_context.hpp>

class Device;

class MulticastGroup final : public Multicast {
public:
    MulticastGroup(Device&, asio::io_context&, const std::string& group, int port);
    ~MulticastGroup() override;
    void send(std::string_view bytes) override;

private:
    struct Link;
    std::vector<std::shared_ptr<Link>> m_links;
};
