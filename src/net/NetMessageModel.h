// The player's line to the game server: connects, logs in, does both again after a loss, and passes on what the server
// pushes. The player's state owns it.
//
//     NetMessageModel::getInstance()->onStaticLoginF(bind<&ViewClass_Login::netLoginF>(this), account, password);

#pragma once

#include "object/class.h"

#include <vector>

class MyEventManagerOne;
class Net_SocketCMD;

class NetMessageModel final : public Object {
public:
    static Ref<NetMessageModel> instance;
    static Ref<NetMessageModel> getInstance();
    NetMessageModel();
    ~NetMessageModel() override;
    void destroyF();

    static bool isLoggedIn();

    // The receiver gets {"type", "value"}: "改变属性" with changed values of the player, "弹窗" with a dialog, or
    // "特质弹窗" with a trait that a hero got.
    void initF(const Function& receiver);

    // Gives whether the connection stands. The first one finds the server.
    void onStaticConnectF(const Function& f);
    // Connects first where needed. Gives the server's reply, or {"结果": false, "失败原因"} when none came.
    void onStaticLoginF(const Function& f, const Text& account, const Text& password, bool reconnect = false);

    void valueChanged(const Value& values); // Hands them to the receiver, as if the server had sent them.
    void on手动修改F(const Text& key, const Value& value); // The server answers with the change.
    void on改变Dic_每日(const Value& key = {}, const Value& value = {}); // Sends the player's whole `Dic_每日`.
    void on发送当前界面(const Text& name, bool out = false); // The screen that the player enters, or leaves.
    void onChangeSData(const Text& url, const Text& name, const Value& value);

    bool isLocal = false; // Plays without a server.

    // The names of several servers, with a "?" in the place of a number, such as "game?.example.com".
    // A setting of whoever runs them. Without it the one that `SData_IP` names is taken.
    static inline Text hostPattern;

private:
    void search();
    void connect();
    void onFound(const Text& host);
    void endConnecting(bool isConnected);

    void onLost();
    void showLost(); // Shows the loss in a dialog, whose button tries again.
    void onLoggedInAgain(const Value& reply);
    void onAllSent();

    void onDialog(const Value& dialog);
    void onTables(const Value& tables);
    void onHeartbeat();
    void onAnnouncement(const Value& announcement);

    Function m_receiver;
    std::vector<Ref<Net_SocketCMD>> m_pushes;
    Ref<MyEventManagerOne> m_events;
    Text m_host; // Null until one was found.
    std::vector<Function> m_connecting; // Who waits for the connection.
    bool m_hasTried = false; // After a loss the next attempt waits for the player.
};

template <>
Class& classOf<NetMessageModel>();
