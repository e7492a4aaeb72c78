// Asks the server as the screens do, command by command, and waits for the answer.

#pragma once

#include "device/hand/hand_device.h"
#include "net/CMD/commands.h"
#include "object/json.h"

class Asking {
protected:
    explicit Asking(HandDevice& device) : m_device(device) { }

    // Returns an undefined value if no answer arrives during the two steps in send. The callback
    // may hold reply by reference because send destroys the command before it returns.
    template <class Command>
    Value ask(const std::string& json)
    {
        Value reply;
        send<Command>(json, [&](const Value& given) { reply = given; });
        return reply;
    }
    template <class Command>
    std::string refusal(const std::string& json) // Empty when it is done.
    {
        const Value reply = ask<Command>(json);
        return reply["结果"] == true ? "" : reply["失败原因"].toText().string();
    }
    template <class Command>
    void report(const std::string& json) // Nobody answers.
    {
        send<Command>(json, nullptr);
    }

private:
    // The listener has to be in place before the command is sent, and the device must step before
    // it is destroyed, since stepping carries the request and its answer. A null onReply also
    // tells sendF that no answer is expected.
    template <class Command>
    void send(const std::string& json, const Function& onReply)
    {
        const Ref<Command> command = make<Command>();
        command->dic_SendValues = parseJson(json).to<Ref<Map>>();
        if (onReply)
            command->funAddListener(onReply, true);
        command->sendF(static_cast<bool>(onReply));
        m_device.step(2);
        command->destroyF();
    }

    HandDevice& m_device;
};
