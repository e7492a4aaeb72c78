// The part of the settings that starts, stops and recovers the GPU display.

#pragma once

#include "shell/Config.h"

namespace DisplayCycle {

void follow(const Ref<Stage>& stage); // Follows the program into the background and back, and the turns of the device.

} // namespace DisplayCycle
