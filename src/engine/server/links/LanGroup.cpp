#include "engine/server/links/LanGroup.h"

#include "device/crypto.h"
#include "device/device.h"
#include "object/numbers.h"

#include <algorithm>

static constexpr const char* address = "ff03::ffff";
static constexpr int port = 44444;
static constexpr double callPeriod = 3000; // Milliseconds
static constexpr double checkPeriod = 1000;
static constexpr double longestSilence = 5000;
static constexpr double retryDelay = 10000;
static constexpr std::size_t nonceSize = 32;
static constexpr std::size_t mostPeers = 64;
static constexpr std::size_t longestGreeting = 1000; // Bytes, from somebody whom nobody knows yet,
static constexpr std::size_t longestMessage = 32 << 20; // and from a peer.

// A connection to a peer begins with a random text from each side. The first message of each is its id; empty ones only
// say that it is still there.
struct LanGroup::Peer {
    Peer(std::unique_ptr<Connection> connection, const std::string& host, const std::string& expected)
        : connection(std::move(connection)),
          isCaller(!host.empty()),
          host(host),
          expected(expected)
    {
    }

    std::string nameOf(bool isCallers, std::uint64_t number) const // No message can pass for another one.
    {
        const std::string both = isCaller ? ownNonce + nonce : nonce + ownNonce;
        return (isCallers ? "caller" : "called") + both + std::to_string(number);
    }

    std::unique_ptr<Connection> connection;
    bool isCaller; // This device has connected to the other one, at `host`, where `expected` has called out.
    std::string host;
    std::string expected;
    std::string id; // Empty until it has shown that it knows the code.
    std::string ownNonce = Crypto::randomBytes(nonceSize);
    std::string nonce;
    std::string received;
    std::uint64_t sentCount = 0;
    std::uint64_t receivedCount = 0;
    double lastHeard = Device::current().runningTime();
};

std::shared_ptr<PeerGroup> LanGroup::join(const std::string& name, const std::string& code)
{
    const std::shared_ptr<LanGroup> group(new LanGroup(name, code));
    group->open();
    return group;
}

LanGroup::LanGroup(const std::string& name, const std::string& code)
    : m_id(Crypto::sha256(Crypto::randomBytes(nonceSize))),
      m_key(Crypto::keyFrom(code, name))
{
}

static std::string activeInterfaces()
{
    std::string names;
    for (const NetworkInterface& one : Device::current().network().interfaces())
        if (one.isActive)
            names += one.name + " ";
    return names;
}

void LanGroup::open()
{
    Device& device = Device::current();
    const std::weak_ptr<LanGroup> weak = weak_from_this();
    const auto whileOpen = [weak](auto action) {
        return [weak, action](auto&&... given) {
            if (const auto self = weak.lock(); self && self->m_listener)
                action(*self, std::forward<decltype(given)>(given)...);
        };
    };
    m_listener = device.network().listen();
    m_listener->onConnection = whileOpen([](LanGroup& self, std::unique_ptr<Connection> connection) {
        if (self.m_peers.size() < mostPeers)
            self.add(std::move(connection), "", "");
    });
    m_calls = device.network().join(address, port);
    m_calls->onData
        = whileOpen([](LanGroup& self, std::string_view call, const std::string& host) { self.hear(call, host); });
    m_interfaces = activeInterfaces();
    m_start = device.after(0, whileOpen([](LanGroup& self) {
        Device::current().tell(self.onJoin);
        self.callOut();
    }));
    m_check = device.every(checkPeriod, whileOpen([](LanGroup& self) { self.check(); }));
}

void LanGroup::close()
{
    onJoin = nullptr;
    onPeer = onPeerGone = nullptr;
    onMessage = nullptr;
    onNetworkChange = nullptr;
    m_start.stop();
    m_check.stop();
    m_peers.clear();
    m_calls.reset();
    m_listener.reset();
}

// Finding each other

void LanGroup::callOut()
{
    if (!m_calls)
        return;
    m_lastCall = Device::current().runningTime();
    m_calls->send(Crypto::encrypt(m_id + " " + std::to_string(m_listener->port()), m_key, "call"));
}

void LanGroup::hear(std::string_view call, const std::string& host)
{
    const std::string text = Crypto::decrypt(call, m_key, "call").value_or("");
    const std::string id = text.substr(0, text.find(' '));
    const bool isKnown
        = std::ranges::any_of(m_peers, [&](const auto& peer) { return peer->id == id || peer->expected == id; });
    const double now = Device::current().runningTime();
    if (id.size() != m_id.size() || id == m_id || isKnown || m_peers.size() >= mostPeers)
        return;
    if (m_id > id) { // The other one connects once it knows this place.
        if (now - m_lastCall >= checkPeriod)
            callOut();
        return;
    }
    // A device calls out at each of its addresses. One that did not answer leaves the others a chance.
    const auto unreachable = m_unreachable.find(host);
    if (unreachable == m_unreachable.end() || now - unreachable->second > retryDelay)
        add(Device::current().network().connect(host, toInt32(leadingInteger(text.substr(id.size())))), host, id);
}

void LanGroup::add(std::unique_ptr<Connection> connection, const std::string& host, const std::string& expected)
{
    const auto peer = std::make_shared<Peer>(std::move(connection), host, expected);
    m_peers.push_back(peer);
    const std::weak_ptr<LanGroup> weak = weak_from_this();
    const std::weak_ptr<Peer> weakPeer = peer;
    const auto whileThere = [weak, weakPeer](auto action) {
        return [weak, weakPeer, action](auto&&... given) {
            const auto self = weak.lock();
            if (const auto peer = weakPeer.lock(); self && peer)
                action(*self, peer, given...);
        };
    };
    const auto leave = whileThere([](LanGroup& self, const auto& peer, const auto&...) { self.drop(peer); });
    peer->connection->onData
        = whileThere([](LanGroup& self, const auto& peer, std::string_view bytes) { self.take(peer, bytes); });
    peer->connection->onClose = leave;
    peer->connection->onFailure = leave;
    if (peer->isCaller)
        peer->connection->onConnect
            = whileThere([](LanGroup&, const auto& peer) { peer->connection->write(peer->ownNonce); });
    else
        peer->connection->write(peer->ownNonce);
}

// Messages

void LanGroup::write(Peer& peer, std::string_view message)
{
    const std::string sealed = Crypto::encrypt(message, m_key, peer.nameOf(peer.isCaller, peer.sentCount++));
    std::string bytes;
    for (int shift = 24; shift >= 0; shift -= 8)
        bytes += static_cast<char>(sealed.size() >> shift);
    peer.connection->write(bytes + sealed);
}

bool LanGroup::send(const std::string& id, std::string_view bytes)
{
    const auto peer = std::ranges::find(m_peers, id, [](const auto& peer) { return peer->id; });
    if (id.empty() || peer == m_peers.end() || bytes.size() + 100 > longestMessage)
        return false;
    try {
        write(**peer, bytes);
        return true;
    } catch (const Error&) {
        return false; // It takes nothing, or has just gone.
    }
}

void LanGroup::take(const std::shared_ptr<Peer>& peer, std::string_view bytes)
{
    peer->lastHeard = Device::current().runningTime();
    peer->received += bytes;
    if (peer->nonce.empty()) {
        if (peer->received.size() < nonceSize)
            return;
        peer->nonce = peer->received.substr(0, nonceSize);
        peer->received.erase(0, nonceSize);
        write(*peer, m_id);
    }
    std::size_t place = 0;
    while (peer->connection && peer->received.size() - place >= 4) {
        std::size_t size = 0;
        for (int index = 0; index < 4; ++index)
            size = size << 8 | static_cast<unsigned char>(peer->received[place + index]);
        if (size > (peer->id.empty() ? longestGreeting : longestMessage))
            return drop(peer);
        if (peer->received.size() - place - 4 < size)
            break;
        std::optional<std::string> message = Crypto::decrypt(std::string_view(peer->received).substr(place + 4, size),
            m_key, peer->nameOf(!peer->isCaller, peer->receivedCount++));
        if (!message)
            return drop(peer);
        place += 4 + size;
        takeMessage(peer, std::move(*message));
    }
    peer->received.erase(0, place);
}

void LanGroup::takeMessage(const std::shared_ptr<Peer>& peer, std::string message)
{
    if (!peer->id.empty()) {
        if (!message.empty())
            Device::current().tell(onMessage, peer->id, message);
        return;
    }
    if (message.size() != m_id.size() || message == m_id || (!peer->expected.empty() && message != peer->expected))
        return drop(peer);
    const auto former = std::ranges::find(m_peers, message, [](const auto& peer) { return peer->id; });
    if (former != m_peers.end())
        drop(std::shared_ptr(*former)); // It has come again before its end was noticed.
    peer->id = message;
    Device::current().tell(onPeer, peer->id);
}

void LanGroup::drop(const std::shared_ptr<Peer>& peer)
{
    const auto kept = peer;
    if (std::erase(m_peers, kept) == 0)
        return;
    kept->connection.reset();
    if (kept->isCaller && kept->id.empty())
        m_unreachable[kept->host] = Device::current().runningTime();
    if (!kept->id.empty())
        Device::current().tell(onPeerGone, kept->id);
}

void LanGroup::check()
{
    const double now = Device::current().runningTime();
    for (const auto& peer : std::vector(m_peers)) {
        if (now - peer->lastHeard > longestSilence)
            drop(peer);
        else if (!peer->id.empty())
            send(peer->id, "");
    }
    if (now - m_lastCall >= callPeriod)
        callOut();
    if (const std::string present = activeInterfaces(); std::exchange(m_interfaces, present) != present)
        Device::current().tell(onNetworkChange);
}
