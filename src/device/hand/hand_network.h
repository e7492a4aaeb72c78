// The real network, which a frame finds at rest: whatever an end in this process answers has come.

#pragma once

#include "device/internet.h"

class HandDevice;

class HandNetwork final : public Internet {
public:
    explicit HandNetwork(HandDevice&);

    std::vector<NetworkInterface> interfaces() const override;
    void settle(); // Polls both ends until neither has work.

private:
    HandDevice& m_device;
};
