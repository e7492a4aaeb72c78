// The answers to the client's commands. A new one takes a few lines in a file of commands/:
//
//     static const Command claim(127, "领取", [](Request& request) {
//         Player& player = request.player();
//         if (!player["活动"]["签到"]["可领"])
//             throw Refusal("今天已经领取过了！");
//         player.change("钻石", player["钻石"].number() + 10);
//         request.reply->set("数量", 10);
//     });

#pragma once

#include "object/list.h"
#include "object/map.h"
#include "server/player.h"

#include <random>

class GameServer;
class PlayerPeer;

// The client shows the reason. What the command had already changed is as it was before. After any other error the
// player only hears that his request can't be understood.
struct Refusal : Error {
    using Error::Error;
};

class Request {
public:
    Value operator[](const char* name) const { return values[name]; }
    // The same, refused when it is nothing of that kind.
    Ref<Map> map(const char* name) const;
    Ref<List> list(const char* name) const;
    Text square() const; // "坐标", as "12:8".
    Player& player() const; // Throws before a login.
    double now() const;
    std::mt19937& random() const;

    GameServer& server;
    PlayerPeer& peer;
    int command;
    int sequenceNumber; // 0 for what goes past the client's queue.
    Value values; // A map, or null.
    Ref<Map> reply; // {"结果": true}; null answers nothing, as after reports, which nobody waits for.
};

class Command {
public:
    using Answer = void (*)(Request&);

    Command(int number, Answer answer) : Command(number, "", answer) { }
    Command(int number, const char* operation, Answer); // Answers only requests with this "操作".

    static const Answer* find(int number, const std::string& operation);
};
