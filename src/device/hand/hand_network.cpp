#include "device/hand/hand_network.h"

#include "device/hand/hand_device.h"

#include <chrono>

HandNetwork::HandNetwork(HandDevice& device) : Internet(device), m_device(device) { }

std::vector<NetworkInterface> HandNetwork::interfaces() const { return m_device.interfaces; }

void HandNetwork::settle()
{
    using namespace std::chrono_literals;
    using Clock = std::chrono::steady_clock;
    const auto start = Clock::now();
    auto now = start;
    auto lastWork = start - 1s;
    // A busy machine may hand over what was written a moment late. An end that never rests goes on in the next frame.
    do {
        const bool isBusy = poll();
        const bool isPeerBusy = m_device.pollPeer && m_device.pollPeer();
        now = Clock::now();
        if (isBusy || isPeerBusy)
            lastWork = now;
    } while ((isLookingUp() || now - lastWork < 1ms) && now - start < 5s);
}
