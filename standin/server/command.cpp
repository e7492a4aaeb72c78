#include "server/command.h"

#include "server/game_server.h"
#include "server/player_peer.h"

#include <map>

using Commands = std::map<std::pair<int, std::string>, Command::Answer>;

static Commands& commands() // Static objects in other files fill it.
{
    static Commands all;
    return all;
}

Command::Command(int number, const char* operation, Answer answer) { commands()[{ number, operation }] = answer; }

const Command::Answer* Command::find(int number, const std::string& operation)
{
    auto found = commands().find({ number, operation });
    if (found == commands().end())
        found = commands().find({ number, "" });
    return found == commands().end() ? nullptr : &found->second;
}

double Request::now() const { return server.now(); }

std::mt19937& Request::random() const { return server.random; }

Player& Request::player() const
{
    if (!peer.player)
        throw Refusal("请先登录！");
    return *peer.player;
}
