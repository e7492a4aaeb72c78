// What the login and the update do when the server finds the client too old: asks whether the player wants to fetch the
// new one, and calls back after either answer.

#pragma once

#include "object/class.h"

void offerNewClient(const Text& address, const Function& onAnswer = nullptr);
