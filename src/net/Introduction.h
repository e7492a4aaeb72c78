// How the client introduces itself to the server, whatever it asks for: version, device and channel.

#pragma once

#include "object/class.h"

class Net_SocketCMD;

namespace Introduction {

Text version(); // "5.1.1"
void write(Net_SocketCMD& request);
void readDevice(); // Fills the settings, where the platform can tell; once, before the first request.

} // namespace Introduction
