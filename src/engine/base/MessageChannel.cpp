/*
 * Clones each message, then dispatches the clone to the channel's own listeners.
 */
#include "engine/base/MessageChannel.h"

#include "engine/base/Util.h"

REFLECT(MessageChannel, EventDispatcher, CHANNEL_MESSAGE, send);

void MessageChannel::send(const Value& message) { dispatchEventWith(CHANNEL_MESSAGE, false, Util::clone(message)); }
