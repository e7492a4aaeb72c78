#include "Games/Login/offerNewClient.h"

#include "shell/Tool_Function.h"
#include "ui/Tools/AlertWindow.h"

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
