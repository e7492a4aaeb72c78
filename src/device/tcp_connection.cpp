/*
 * Carries bytes over one TCP connection, made by looking up a host and connecting, or taken over
 * from a listener. The work lies in a Link that Asio's pending handlers keep alive, while the
 * TcpConnection refers to it weakly and may go at any moment. Closing clears `owner`, and handlers
 * that arrive later see that and do nothing. A failure before the connection stands is told
 * through onFailure, a later loss through onClose, both after closing.
 */
#include "device/tcp_connection.h"

#include "device/device.h"

#include <asio.hpp>

#include <array>

static constexpr double longestConnecting = 30000; // Milliseconds
static constexpr std::size_t longestQueue = 64 << 20;

// `owner` is null as soon as nobody may hear of it any more.
struct TcpConnection::Link : std::enable_shared_from_this<Link> {
    Link(Device& device, TcpConnection* owner, asio::ip::tcp::socket given)
        : device(device),
          owner(owner),
          resolver(given.get_executor()),
          socket(std::move(given))
    {
    }

    void connect(int& lookUps, const std::string& host, int port)
    {
        // One timer covers the look-up and the connecting together; start() or close() stops it.
        timeout = device.after(longestConnecting, [this] { fail("no answer"); });
        ++lookUps;
        resolver.async_resolve(
            host, std::to_string(port), [link = shared_from_this(), &lookUps](auto error, auto places) {
                // Counted down before the owner is looked at, so that a connection closed
                // meanwhile doesn't leave the count too high.
                --lookUps;
                if (!link->owner)
                    return;
                if (error)
                    return link->fail(error.message());
                asio::async_connect(link->socket, places, [link](auto error, const auto&) {
                    if (!link->owner)
                        return;
                    if (error)
                        return link->fail(error.message());
                    link->start();
                    link->device.tell(link->owner->onConnect);
                });
            });
    }

    void start()
    {
        timeout.stop();
        isConnected = true;
        std::error_code ignored;
        socket.set_option(asio::ip::tcp::no_delay(true), ignored);
        read();
    }

    void read()
    {
        socket.async_read_some(asio::buffer(incoming), [link = shared_from_this()](auto error, std::size_t length) {
            if (!link->owner)
                return;
            if (error)
                return link->lose();
            link->device.tell(link->owner->onData, std::string_view(link->incoming.data(), length));
            // The callback may have closed the connection. The view it got points into `incoming`,
            // which the next read overwrites.
            if (link->owner)
                link->read();
        });
    }

    void write()
    {
        // Asio needs the bytes to stay in place until the write has ended, so new ones gather in
        // `outgoing` meanwhile.
        sending.swap(outgoing);
        asio::async_write(socket, asio::buffer(sending), [link = shared_from_this()](auto error, std::size_t) {
            link->sending.clear();
            if (link->owner && error)
                link->lose();
            else if (link->owner && !link->outgoing.empty())
                link->write();
        });
    }

    void fail(const std::string& reason)
    {
        // The timer holds a bare pointer, so the link keeps itself alive here. The callback is
        // copied because close() clears `owner`, and the callback may destroy the connection.
        const auto link = shared_from_this();
        const auto callback = owner->onFailure;
        owner->close();
        device.tell(callback, "Can't connect: " + reason);
    }

    void lose()
    {
        const auto callback = owner->onClose;
        owner->close();
        device.tell(callback);
    }

    Device& device;
    TcpConnection* owner;
    asio::ip::tcp::resolver resolver;
    asio::ip::tcp::socket socket;
    bool isConnected = false;
    Timer timeout;
    std::array<char, 65536> incoming;
    std::string outgoing;
    std::string sending;
};

TcpConnection::TcpConnection(Device& device, asio::io_context& context, int& lookUps, const std::string& host, int port)
{
    const auto link = std::make_shared<Link>(device, this, asio::ip::tcp::socket(context));
    m_link = link;
    link->connect(lookUps, host, port);
}

TcpConnection::TcpConnection(Device& device, asio::ip::tcp::socket socket)
{
    const auto link = std::make_shared<Link>(device, this, std::move(socket));
    m_link = link;
    link->start();
}

bool TcpConnection::isConnected() const
{
    const auto link = m_link.lock();
    return link && link->isConnected;
}

void TcpConnection::write(std::string_view bytes)
{
    const auto link = m_link.lock();
    if (!link || !link->isConnected)
        throw Error("Can't write: the connection is closed");
    // Bytes already in `sending` don't count: with 60 MiB in `outgoing`, 4 more pass and 5 more
    // throw.
    if (link->outgoing.size() + bytes.size() > longestQueue)
        throw Error("Can't write: the other end takes nothing");
    link->outgoing += bytes;
    if (link->sending.empty())
        link->write();
}

void TcpConnection::close()
{
    const auto link = m_link.lock();
    if (!link)
        return;
    m_link.reset();
    // The handlers cancelled below still run, but later, and find no owner.
    link->owner = nullptr;
    link->timeout.stop();
    link->resolver.cancel();
    std::error_code ignored;
    link->socket.close(ignored);
}
