// Sends a command past the queue and hears of it in any case. The socket leaves such a command without an answer when
// another one takes its place, or when it keeps it for the next connection. So the callback gets a failure after
// MgsSocket::timeLimite silent seconds, as if the server had refused. Before the login the connection is then given up
// without a message of its own; the next attempt makes a new one.

#pragma once

#include "net/Net_SocketCMD.h"

void sendTimed(const Ref<Net_SocketCMD>& command, const Function& onReply);
