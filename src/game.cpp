// The game in a window of its own: game [HOST:PORT:HTTPPORT of its server]

#include "StaticDatas/SData_IP.h"
#include "device/sdl/sdl_device.h"
#include "display/stage.h"
#include "shell/Main.h"

#include <iostream>

int main(int count, char** words)
{
    try {
        SData_IP::useServer(count > 1 ? words[1] : "127.0.0.1:53000:53002");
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
