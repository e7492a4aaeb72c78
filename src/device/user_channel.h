/*
 * Sends and receives datagrams between programs on one machine, where a receiver is found by its
 * name in a folder.
 */
#pragma once

#include "device/network.h"

#include <asio/io_context.hpp>

class Device;

class UserChannel final : public LocalChannel {
public:
    UserChannel(Device&, asio::io_context&, const std::string& name);
    ~UserChannel() override;
    bool isOpen() const override;
    void send(const std::string& receiver, std::string_view bytes) override;

private:
    struct Link;
    std::shared_ptr<Link> m_link;
};
