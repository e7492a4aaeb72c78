// Devices that find each other without a server: by the name of a group, on one network or one machine. They are heard
// only if they share this device's code. Other applications on the device are reached through a QLocalConnect.

#pragma once

#include "display/event.h"
#include "engine/server/links/PeerGroup.h"
#include "engine/server/links/QLocalConnect.h"

class QUDPConnect final : public EventDispatcher {
public:
    // --- Settings, before a link is made

    static inline Text code; // What devices share that may meet. A short one can be guessed. Without it none is found.
    static inline Ref<List> allowArr; // Domains of other applications on this device; null for none.
    static inline Text appId;
    static std::function<std::shared_ptr<PeerGroup>(const std::string& group)> joinGroup; // Tests have their own.

    static constexpr const char* EVENT_MODIFY_USER = "eventModifyUser"; // Somebody has come, gone or changed his name.

    // What listeners are told, as { info: { code, peerID, message } }. `peerID` is whom the network says it is from.
    static constexpr const char* connected = "connected";
    static constexpr const char* groupConnected = "groupConnected";
    static constexpr const char* neighbourConnected = "neighbourConnected";
    static constexpr const char* neighbourDisconnected = "neighbourDisconnected";
    static constexpr const char* messageReceived = "messageReceived";
    static constexpr const char* networkChanged = "networkChanged";

    void construct(const Function& listenerFun = nullptr, const Text& idName = nullptr,
        const Text& groupName = "quarnGameGroup", bool isNetGroup = true, const Text& sid = nullptr);
    ~QUDPConnect() override;
    void reconnect();
    void close();

    void addListenerFun(const Function&);
    void removeListenerFun(const Function&);

    Text name() const { return m_name; }
    Text idName() const { return m_name; }
    void idName(const Text&); // Tells all others.
    Ref<Map> getUserObj() const; // { appId, pid, sid, un } by user names; null before anybody has come.
    Ref<List> getClients() const; // The ids of all devices here.
    Text getNearID() const { return m_group ? Text(m_group->id()) : Text(); }
    Text nameToId(const Text& name) const;
    void setPid(const Text& peer); // Greets it.

    Text sendToClient(const Value& o, const Text& pid); // "sent", or "no route" if it is not there.
    Text sendToClientByName(const Value& o, const Text& name); // Without a name, this device's listeners get it.

private:
    struct User {
        Text name;
        Text appId;
        Text pid;
        Text sid;
        Text un;
    };

    void tellListeners(const char* code, const Value& peer, const Value& message = undefined);
    void leave(const Text& peer);
    void receive(const Value& message, bool isLocal, const Text& peer);
    void meet(const Value& message);
    Value greeting(bool isLocal) const;
    const User* userOf(const Text& name) const;
    void forget(Text User::*key, const Text& value);

    Text m_name;
    Text m_groupName;
    Text m_sid;
    std::vector<Function> m_listeners;
    std::vector<Text> m_peers;
    std::vector<User> m_users;
    bool m_hasMet = false;
    std::shared_ptr<PeerGroup> m_group;
    Ref<QLocalConnect> m_local;
    Timer m_reconnect;
};

template <>
Class& classOf<QUDPConnect>();
