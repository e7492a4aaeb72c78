// A player who asks the server as the screens do, command by command, and hears what it changes.

#pragma once

#include "net/CMD/commands.h"
#include "net/game_client.h"
#include "object/json.h"

class Served : public GameClient {
protected:
    explicit Served(const char* start = "new") : GameClient(start) { enter(); }

    template <class Command>
    Value ask(const std::string& json)
    {
        const Ref<Command> command = make<Command>();
        command->dic_SendValues = parseJson(json).to<Ref<Map>>();
        Value reply;
        command->funAddListener([&](const Value& given) { reply = given; }, true);
        command->sendF(true);
        device.step(2);
        command->destroyF();
        return reply;
    }
    template <class Command>
    std::string refusal(const std::string& json) // Empty when it is done.
    {
        const Value reply = ask<Command>(json);
        return reply["结果"] == true ? "" : reply["失败原因"].toText().string();
    }
    template <class Command>
    void report(const std::string& json)
    {
        const Ref<Command> command = make<Command>();
        command->dic_SendValues = parseJson(json).to<Ref<Map>>();
        command->sendF(false);
        device.step(2);
        command->destroyF();
    }
    ::Player& account() { return *server.accounts.find("小明"); }
};
