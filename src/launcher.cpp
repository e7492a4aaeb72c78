// The game as a phone starts it: launcher [HOST:PORT:HTTPPORT [KEY [PAYMENTS]]], as for `game`
//
// It brings the main module from the package, or a newer one that an update has stored.

#include "desktop_options.h"
#include "display/stage.h"
#include "launcher/DesktopPhone.h"
#include "launcher/MainAND.h"

#include <iostream>

int main(int count, char** words)
{
    try {
        const std::string server = count > 1 ? words[1] : "127.0.0.1:53000:53002";
        MainAND::publisherKey = count > 2 ? words[2] : "";
        SdlDevice device(desktopOptions());
        const DesktopPhone phone(device, count > 3 ? words[3] : "");
        const Ref<MainAND> launcher = make<MainAND>(device.files().package() + "/assets/Main.so", server);
        Screen::current().classic->addChild(launcher);
        device.run();
        launcher->destroyF();
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
