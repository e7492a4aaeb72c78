// The game in a window of its own: game [HOST:PORT:HTTPPORT [KEY [PAYMENTS]]]
//
// They are those of its server; without its publisher's key (Ed25519, in Base64) the game takes no updates from it.
// PAYMENTS is a file with the key of its payment service, which the desktop then plays: diamonds cost a click.

#include "StaticDatas/SData_IP.h"
#include "assets/VertionVo.h"
#include "desktop_options.h"
#include "display/stage.h"
#include "launcher/DesktopPhone.h"
#include "launcher/PlatForm_ALI_Weixin.h"
#include "shell/Config.h"
#include "start/Main.h"

#include <iostream>

int main(int count, char** words)
{
    try {
        SData_IP::useServer(count > 1 ? words[1] : "127.0.0.1:53000:53002");
        VertionVo::publisherKey = count > 2 ? words[2] : "";
        SdlDevice device(desktopOptions());
        std::optional<DesktopPhone> phone;
        if (count > 3) {
            phone.emplace(device, words[3]);
            Config::PF = make<PlatForm_ALI_Weixin>();
        }
        Screen::current().classic->addChild(make<Main>());
        device.run();
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
