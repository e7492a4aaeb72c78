// What the login, the registration and the update have in common: how the client tells the server about itself, and
// what it does when it is too old.

#pragma once

#include "net/CMD/commands.h"

Text clientVersion(); // "5.1.1"
Ref<CMD100> newAccountRequest(); // Names version, device and channel.

// Asks whether the player wants to fetch the new client, and calls back after either answer.
void offerNewClient(const Text& address, const Function& onAnswer = nullptr);
