#include "server/command.h"

#include "server/game_server.h"
#include "server/player_peer.h"

#include <cstdio>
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

template <class Kind>
static Ref<Kind> get(const Value& value)
{
    if (auto* found = value.as<Kind>())
        return found;
    throw Refusal("请求不完整！");
}

Ref<Map> Request::map(const char* name) const { return get<Map>(values[name]); }
Ref<List> Request::list(const char* name) const { return get<List>(values[name]); }

Text Request::square() const
{
    const std::string text = values["坐标"].text().string();
    int row = 0, column = 0, length = 0;
    if (std::sscanf(text.c_str(), "%4d:%4d%n", &row, &column, &length) != 2 || length != static_cast<int>(text.size()))
        throw Refusal("没有这个位置！");
    return text;
}

double Request::now() const { return server.now(); }

std::mt19937& Request::random() const { return server.random; }

Player& Request::player() const
{
    if (!peer.player)
        throw Refusal("请先登录！");
    return *peer.player;
}
