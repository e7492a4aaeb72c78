// The window and the folders of the game on a desktop, however it is started.

#pragma once

#include "device/sdl/sdl_device.h"

inline SdlDevice::Options desktopOptions()
{
    return { .title = "远征之塔",
        .grows = true,
        .package = SdlDevice::programFolder() + "/package",
        .storage = SdlDevice::userFolder("expedition"),
        .keyFile = SdlDevice::userFolder("expedition-key") + "/key" };
}
