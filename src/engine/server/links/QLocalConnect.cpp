#include "engine/server/links/QLocalConnect.h"

#include "device/device.h"
#include "engine/base/tell.h"
#include "object/serial.h"
#include "object/statics.h"

REFLECT(QLocalConnect, Object, ownId, getInstance, sendToClients, rece);

static constexpr double period = 1000; // Milliseconds
static constexpr double longestPause = 4000; // While this program runs: a device that slept has missed nobody.
static constexpr std::string_view domainMark = "app#";
static constexpr std::string_view channelName = ":quarnGameGroup";

static Ref<QLocalConnect> theLink;
static const Statics statics(Lifetime::Run, theLink, QLocalConnect::ownId);

Ref<QLocalConnect> QLocalConnect::getInstance()
{
    if (!theLink)
        theLink = make<QLocalConnect>();
    return theLink;
}

static std::string domainOf(const Text& id)
{
    return id.startsWith(domainMark) ? id.string() : std::string(domainMark) + id.string();
}

void QLocalConnect::construct(const Ref<List>& allowArr, const Function& receFun, const Text& appId)
{
    m_allowed = allowArr ? allowArr : list();
    m_receive = receFun;
    m_id = appId;
    m_channel = Device::current().network().openChannel(domainOf(appId ? appId : ownId) + std::string(channelName));
    if (!m_channel->isOpen())
        return; // A second one of the same application can only send.
    m_channel->onMessage = [this](std::string_view bytes, const std::string& sender) { hear(bytes, sender); };
    m_tick = Device::current().every(period, [this] { tick(); });
}

void QLocalConnect::sendToClients(const Value& o, const Text& appId)
{
    const std::string bytes = serialize(o);
    if (appId)
        return m_channel->send(domainOf(appId) + std::string(channelName), bytes);
    for (int index = m_allowed->length(); index-- > 0;)
        m_channel->send(m_allowed->at(index).toText().string() + std::string(channelName), bytes);
}

void QLocalConnect::hear(std::string_view bytes, const std::string& sender)
{
    const Ref<QLocalConnect> kept = this;
    const std::string domain = sender.substr(0, sender.find(channelName));
    if (m_allowed->indexOf(domain) < 0)
        return;
    try {
        const Value message = deserialize(bytes);
        auto* const entries = message.as<Map>();
        if (!entries || message["type"] == "disconnect") // Who has gone is noticed here.
            return;
        if (entries->has("appId"))
            entries->set("appId", domain.substr(domainMark.size()));
        rece(message);
    } catch (const Error&) {
        // No message of this kind of link.
    }
}

void QLocalConnect::rece(const Value& o)
{
    if (o["type"] == "heartbeat")
        m_heartbeats[o["appId"].toText().string()] = Device::current().runningTime();
    else
        tell(Function(m_receive), { o, true }); // The receiver may leave meanwhile.
}

void QLocalConnect::tick()
{
    const Ref<QLocalConnect> kept = this;
    if (m_id)
        sendToClients(record({ { "type", "heartbeat" }, { "appId", m_id } }));
    const double now = Device::current().runningTime();
    for (const auto& [id, time] : std::map(m_heartbeats))
        if (now - time > longestPause) {
            m_heartbeats.erase(id);
            rece(record({ { "type", "disconnect" }, { "domain", id } }));
        }
}
