// Sends a command past the queue, where no time-out watches over it, and hears of it in any case: when the server stays
// silent for MgsSocket::timeLimite seconds, the callback gets a failure as if the server had refused.

#pragma once

#include "net/Net_SocketCMD.h"

void sendTimed(const Ref<Net_SocketCMD>& command, const Function& onReply);
