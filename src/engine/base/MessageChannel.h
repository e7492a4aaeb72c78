// Carries messages to a thread that shares nothing with the sender: they are copied.

#pragma once

#include "display/event.h"

class MessageChannel final : public EventDispatcher {
public:
    static constexpr const char* CHANNEL_MESSAGE = "channelMessage"; // The receiver gets it, with the message.
    void send(const Value& message);
};

template <>
Class& classOf<MessageChannel>();
