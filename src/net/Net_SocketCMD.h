// A request to the game server with its listeners, or a permanent listener for what the server pushes.
//
//     const auto request = make<CMD106>();
//     request->writeValue_Dic("操作", "关卡结算");
//     request->funAddListener(bind<&Funben_JieSuan::onReply>(this), true);
//     request->sendF();

#pragma once

#include "object/bytes.h"

class Net_SocketCMD : public Object {
public:
    // `cmd`: 0 takes the number in the name of its class.
    void construct(int cmd = 0, bool sendsMap = true, bool getsMap = true);
    void destroyF();

    void writeValue_Dic(const Value& key, const Value& value);
    void writeValueF_Arr(const Ref<List>& list);
    // A sequenced request waits until earlier ones are answered, and is sent again after a lost connection. Without a
    // listener no answer is awaited. While there is no connection, the listeners get a failure at once.
    void sendF(bool isSequenced = true);

    // `f` gets the map of a reply or push, or the list of its values.
    void funAddListener(const Function& f, bool once = false);
    void funcRemoveListener(const Function& f);
    void recivedF(const Ref<Bytes>& payload);

    int CMD = 0;
    Ref<Map> dic_SendValues;
    Value dic_GetValues = nullptr; // The values received, while listeners run.
    Text Type; // The socket's type. Null for the one to the game server; there is no other.

private:
    struct Listener {
        Function function;
        bool isOnce;
        int number;
    };

    void removeListener(std::vector<Listener>::const_iterator);
    void callListeners(const Value& value);

    bool m_sendsMap = true;
    bool m_getsMap = true;
    Ref<List> m_list;
    std::vector<Listener> m_listeners;
    int m_lastNumber = 0;
};

template <>
Class& classOf<Net_SocketCMD>();
