#include "net/sendTimed.h"

#include "StaticDatas/SData_Strings.h"
#include "display/stage.h"
#include "net/MgsSocket.h"
#include "net/NetMessageModel.h"
#include "shell/Config.h"

void sendTimed(const Ref<Net_SocketCMD>& command, const Function& onReply)
{
    const Ref<AnimationClock> clock = Config::NowGpu->clock;
    const Ref<MgsSocket> socket = MgsSocket::getInstance();
    const auto giveUp = [=] {
        command->destroyF();
        if (!NetMessageModel::isLoggedIn()) {
            socket->needCloseEvent = false;
            socket->closeSocket();
        }
        onReply(record({ { "结果", false }, { "失败原因", SData_Strings::Alert_联网失败 } }));
    };
    const int timeOut = clock->delayCall(giveUp, socket->timeLimite, {});
    command->funAddListener(
        [=](const Value& reply) {
            clock->removeByID(timeOut);
            onReply(reply);
        },
        true);
    command->sendF(false);
}
