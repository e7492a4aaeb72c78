#include "engine/server/links/QUDPConnect.h"

#include "device/device.h"
#include "engine/base/tell.h"
#include "engine/server/links/LanGroup.h"
#include "object/serial.h"
#include "object/statics.h"
#include "shell/Storage.h"
#include "shell/warn.h"

REFLECT(QUDPConnect, EventDispatcher, code, allowArr, appId, EVENT_MODIFY_USER, connected, groupConnected,
    neighbourConnected, neighbourDisconnected, messageReceived, networkChanged, reconnect, close, addListenerFun,
    removeListenerFun, readonly(name), idName, getUserObj, getClients, getNearID, nameToId, setPid, sendToClient,
    sendToClientByName);

static constexpr double reconnectDelay = 5000;

static std::shared_ptr<PeerGroup> joinNetwork(const std::string& group)
{
    return QUDPConnect::code.isEmpty() ? nullptr : LanGroup::join(group, QUDPConnect::code.string());
}

std::function<std::shared_ptr<PeerGroup>(const std::string& group)> QUDPConnect::joinGroup = joinNetwork;
static const Statics statics(
    Lifetime::Run, QUDPConnect::code, QUDPConnect::allowArr, QUDPConnect::appId, QUDPConnect::joinGroup);

void QUDPConnect::construct(
    const Function& listenerFun, const Text& idName, const Text& groupName, bool, const Text& sid)
{
    m_name = idName;
    m_groupName = groupName;
    m_sid = sid;
    if (listenerFun)
        m_listeners.push_back(listenerFun);
    if (allowArr)
        m_local = make<QLocalConnect>(
            allowArr, [this](const Value& message, bool) { receive(message, true, nullptr); }, appId);
    reconnect();
}

QUDPConnect::~QUDPConnect()
{
    if (m_group)
        m_group->close();
    if (m_local)
        m_local->leave();
}

// The group

void QUDPConnect::reconnect()
{
    close();
    try {
        m_group = joinGroup(m_groupName.string());
    } catch (const Error& error) { // The device has no network that could be joined.
        warn({ error.what() });
    }
    if (m_group) {
        m_group->onJoin = [this] {
            const Ref<QUDPConnect> kept = this;
            tellListeners(connected, undefined);
            tellListeners(groupConnected, undefined);
        };
        m_group->onPeer = [this](const std::string& peer) {
            const Ref<QUDPConnect> kept = this;
            setPid(peer);
            tellListeners(neighbourConnected, peer);
        };
        m_group->onPeerGone = [this](const std::string& peer) { leave(peer); };
        m_group->onMessage = [this](const std::string& peer, std::string_view bytes) {
            const Ref<QUDPConnect> kept = this;
            try {
                const Value message = deserialize(bytes);
                receive(message, false, peer);
                tellListeners(messageReceived, peer, message);
            } catch (const Error&) {
                // No message of this kind of link.
            }
        };
        m_group->onNetworkChange = [this] {
            m_reconnect = Device::current().after(reconnectDelay, [this] { reconnect(); });
            tellListeners(networkChanged, undefined);
        };
    }
    if (m_local) {
        const Text& own = m_name ? m_name : appId;
        m_local->sendToClients(record({ { "type", "getLocalUserName" }, { "userName", own }, { "appId", appId } }));
    }
}

void QUDPConnect::close()
{
    m_reconnect.stop();
    if (const auto former = std::exchange(m_group, nullptr))
        former->close();
    m_peers.clear();
}

void QUDPConnect::leave(const Text& peer)
{
    const Ref<QUDPConnect> kept = this;
    std::erase(m_peers, peer);
    forget(&User::pid, peer);
    tellListeners(neighbourDisconnected, peer);
}

// Listeners

void QUDPConnect::addListenerFun(const Function& listener)
{
    if (std::ranges::find(m_listeners, listener) == m_listeners.end())
        m_listeners.push_back(listener);
}

void QUDPConnect::removeListenerFun(const Function& listener) { std::erase(m_listeners, listener); }

void QUDPConnect::tellListeners(const char* code, const Value& peer, const Value& message)
{
    const Ref<Map> info = record({ { "code", code } });
    if (!peer.isAbsent())
        info->set("peerID", peer);
    if (!message.isUndefined())
        info->set("message", message);
    const std::vector<Function> all = m_listeners;
    for (auto listener = all.rbegin(); listener != all.rend(); ++listener)
        tell(*listener, { record({ { "info", info } }) });
}

// Users

const QUDPConnect::User* QUDPConnect::userOf(const Text& name) const
{
    const auto user = std::ranges::find(m_users, name, &User::name);
    return user != m_users.end() ? &*user : nullptr;
}

Ref<Map> QUDPConnect::getUserObj() const
{
    if (!m_hasMet)
        return nullptr;
    const Ref<Map> all = record();
    for (const User& user : m_users)
        all->set(user.name,
            record({ { "appId", user.appId }, { "pid", user.pid }, { "sid", user.sid }, { "un", user.un } }));
    return all;
}

Ref<List> QUDPConnect::getClients() const
{
    const Ref<List> all = list();
    for (const Text& peer : m_peers)
        all->add(peer);
    return all;
}

Text QUDPConnect::nameToId(const Text& name) const { return userOf(name) ? userOf(name)->pid : Text(); }

void QUDPConnect::forget(Text User::*key, const Text& value)
{
    const auto user = std::ranges::find(m_users, value, key);
    if (!value || user == m_users.end())
        return;
    m_users.erase(user);
    announce(*this, EVENT_MODIFY_USER);
}

Value QUDPConnect::greeting(bool isLocal) const
{
    const Ref<Map> message = record({ { "type", "userName" }, { "userName", m_name }, { "sid", m_sid },
        { "pid", getNearID() }, { "un", Storage::read("quarn_cookie.data")["un"] } });
    if (isLocal)
        message->set("appId", appId);
    return message;
}

void QUDPConnect::idName(const Text& name)
{
    if (name == m_name)
        return;
    m_name = name;
    if (!name)
        return;
    for (const Text& peer : std::vector<Text>(m_peers))
        sendToClient(greeting(false), peer);
    if (m_local)
        m_local->sendToClients(greeting(true));
}

void QUDPConnect::setPid(const Text& peer)
{
    if (peer == getNearID())
        return;
    if (std::ranges::find(m_peers, peer) == m_peers.end())
        m_peers.push_back(peer);
    if (m_name)
        sendToClient(greeting(false), peer);
}

void QUDPConnect::meet(const Value& message)
{
    User user = { message["userName"].text(), message["appId"].text(), message["pid"].text(), message["sid"].text(),
        message["un"].text() };
    std::erase_if(m_users, [&](const User& known) {
        const bool isSame = (user.pid && known.pid == user.pid) || (user.appId && known.appId == user.appId);
        if (isSame && !user.appId)
            user.appId = known.appId; // Whom this device has met here stays reachable here.
        return isSame || known.name == user.name;
    });
    m_users.push_back(user);
    m_hasMet = true;
    announce(*this, EVENT_MODIFY_USER);
}

// Messages

void QUDPConnect::receive(const Value& message, bool isLocal, const Text& peer)
{
    const Ref<QUDPConnect> kept = this;
    const Value type = message["type"];
    if (type == "userName" || type == "getLocalUserName") {
        if (!isLocal) { // Nobody speaks for another device.
            message.set("pid", peer);
            message.as<Map>()->remove("appId");
        }
        if (!message["pid"].isAbsent() || !message["appId"].isAbsent())
            meet(message);
        if (type == "getLocalUserName" && m_name && m_local && !message["appId"].isAbsent())
            m_local->sendToClients(greeting(true), message["appId"].text());
    }
    if (!isLocal)
        return;
    if (type == "disconnect")
        forget(&User::appId, message["domain"].text());
    tellListeners(type == "disconnect" ? neighbourDisconnected : messageReceived, undefined, message);
}

Text QUDPConnect::sendToClient(const Value& o, const Text& pid)
{
    return m_group && m_group->send(pid.string(), serialize(o)) ? "sent" : "no route";
}

Text QUDPConnect::sendToClientByName(const Value& o, const Text& name)
{
    if (!name) {
        receive(o, true, nullptr);
        return nullptr;
    }
    const User* const user = userOf(name);
    if (!user)
        return nullptr;
    if (!user->appId || !m_local)
        return sendToClient(o, user->pid);
    m_local->sendToClients(o, user->appId);
    return nullptr;
}
