// When the GPU display runs: the part of the settings that starts, stops and recovers it.

#pragma once

#include "shell/Config.h"

namespace DisplayCycle {

void follow(const Ref<Stage>& stage); // The program's way into the background and back, and the turns of the device.

} // namespace DisplayCycle
