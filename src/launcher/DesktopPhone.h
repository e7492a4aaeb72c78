// Plays the phone on a desktop: it shows the page on which the player pays, and then tells the game server, in place of
// a payment service, that he did. No money moves.
//
//     DesktopPhone phone(device, words[3]);

#pragma once

#include "device/desktop_device.h"
#include "object/value.h"

class DesktopPhone {
public:
    // `keyFile` holds the key with which the payment service signs what it tells. Without it nothing is bought.
    DesktopPhone(DesktopDevice& device, std::string keyFile);
    ~DesktopPhone();

private:
    void pay(const Value& payment);
    void end(const std::string& result); // The player comes back to the game.

    DesktopDevice& m_device;
    std::string m_keyFile;
    std::unique_ptr<Transfer> m_notice;
    Timer m_end;
};
