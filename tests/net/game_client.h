// A client with the player's state, and a game server for it in the same process.

#pragma once

#include "Games/Models/PlayerMain.h"
#include "StaticDatas/SData_IP.h"
#include "net/CmdRand.h"
#include "net/NetMessageModel.h"
#include "net/client.h"
#include "server/game_server.h"
#include "shell/LSOManager.h"
#include "ui/Tools/AlertWindow.h"

class GameClient : public Client {
protected:
    explicit GameClient(const char* start = "rich")
    {
        Config::MainDevice = "AND";
        AlertWindow::classOrg = "__MC_Alert";
        server.now = [this] { return device.now(); };
        server.log = [this](std::string_view line) { serverLog.append(line).append("\n"); };
        device.pollPeer = [this] { return server.poll(); };
        SData_IP::useServer("127.0.0.1:" + std::to_string(server.port()) + ":" + std::to_string(server.httpPort()));
        player = PlayerMain::getInstance();
        model = NetMessageModel::getInstance();
        server.accounts.beginAt(start);
        server.accounts.create("小明", "geheim");
    }
    ~GameClient() override { device.pollPeer = nullptr; }

    Value login(const char* password = "geheim", int frames = 10)
    {
        answer = {};
        model->onStaticLoginF(hearAnswer(), "小明", password);
        device.step(frames);
        return answer;
    }
    void enter() // Enters as the login screen does.
    {
        const Value reply = login();
        ASSERT_EQ(reply["结果"], true);
        LSOManager::put("账号密码", record({ { "账号", "小明" } }));
        LSOManager::setItem_Encrypted("账号密码", make<Bytes>("geheim"));
        CmdRand::getInstance()->setSeed(reply["随机数"].integer());
        socket->needCloseEvent = true;
    }
    Function hearAnswer()
    {
        return [this](const Value& reply) { answer = reply; };
    }

    GameServer server{ { .folder = device.files().storage() + "/server" } };
    std::string serverLog;
    Ref<PlayerMain> player;
    Ref<NetMessageModel> model;
    Value answer;
};
