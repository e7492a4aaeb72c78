// The game in a window of its own.

#include "device/sdl/sdl_device.h"
#include "display/stage.h"
#include "shell/Main.h"

#include <iostream>

int main()
{
    try {
        SdlDevice device({ .title = "远征之塔",
            .package = SdlDevice::programFolder() + "/package",
            .storage = SdlDevice::userFolder("expedition"),
            .keyFile = SdlDevice::userFolder("expedition-key") + "/key" });
        Screen::current().classic->addChild(make<Main>());
        device.run();
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
