// A request to the game server with its listeners, or a permanent listener for what the server pushes.
//
//     const auto buy = make<CMD105>();
//     buy->writeValue_Dic("操作", "购买");
//     buy->funAddListener(bind<&ViewClass_Shop::onBuy>(this), true);
//     buy->sendF();

#pragma once

#include "object/bytes.h"
#include "object/list.h"
#include "object/map.h"

class Net_SocketCMD : public Object {
public:
    // Without a number it takes the one that its class is named by.
    void construct(int cmd = 0, bool sendsMap = true, bool getsMap = true);
    void destroyF();

    void writeValue_Dic(const Value& key, const Value& value);
    void writeValueF_Arr(const Ref<List>& list);
    void sendF(bool isSequenced = true);

    // `f` gets the map of a reply or push, or the list of its values.
    void funAddListener(const Function& f, bool once = false);
    void funcRemoveListener(const Function& f);
    void recivedF(const Ref<Bytes>& payload);

    int CMD = 0;
    Ref<Map> dic_SendValues;
    Value dic_GetValues; // While listeners run.
    Text Type;           // Of the socket; null for the one to the game server.

private:
    struct Listener {
        Function function;
        bool isOnce;
    };

    void callListeners(const Value& value);

    bool m_sendsMap = true;
    bool m_getsMap = true;
    Ref<List> m_list;
    std::vector<Listener> m_listeners;
};

template <>
Class& classOf<Net_SocketCMD>();
