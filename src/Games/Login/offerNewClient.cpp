#include "Games/Login/client.h"

#include "shell/Config.h"
#include "shell/Tool_Function.h"
#include "ui/Tools/AlertWindow.h"

Text clientVersion() { return Value(Config::VerMain).toText() + "." + Value(Config::VerSecond).toText(); }

Ref<CMD100> newAccountRequest()
{
    const Ref<CMD100> request = make<CMD100>();
    request->writeValue_Dic("平台", Config::MainDevice);
    request->writeValue_Dic("渠道", Config::Platform);
    request->writeValue_Dic("版本", clientVersion());
    if (!Config::DeviceInfos.isAbsent())
        request->writeValue_Dic("设备信息", Config::DeviceInfos);
    return request;
}

void offerNewClient(const Text& address, const Function& onAnswer)
{
    const auto answer = [=](bool isWanted) {
        // The address comes over the wire: nothing but a page may open.
        if (isWanted && (address.startsWith("https://") || address.startsWith("http://")))
            Tool_Function::onOpenNetURL(address);
        if (onAnswer)
            onAnswer();
    };
    AlertWindow::showF("需要更新游戏客户端才能继续游戏，是否前往下载？", nullptr, answer, true, true, answer, false);
}
