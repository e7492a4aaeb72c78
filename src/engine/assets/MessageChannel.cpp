#include "engine/assets/MessageChannel.h"

#include "engine/assets/Util.h"

REFLECT(MessageChannel, EventDispatcher, CHANNEL_MESSAGE, send);

void MessageChannel::send(const Value& message) { dispatchEventWith(CHANNEL_MESSAGE, false, Util::clone(message)); }
