#include "Games/Login/offerNewClient.h"

#include "Games/Models/views/ask_player.h"
#include "shell/Tool_Function.h"

void offerNewClient(const Text& address, const Function& onAnswer)
{
    const auto answer = [=](bool isWanted) {
        // The address comes over the wire: nothing but a page may open.
        if (isWanted && (address.startsWith("https://") || address.startsWith("http://")))
            Tool_Function::onOpenNetURL(address);
        if (onAnswer)
            onAnswer();
    };
    askPlayer("需要更新游戏客户端才能继续游戏，是否前往下载？", answer);
}
