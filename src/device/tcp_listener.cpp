/*
 * Waits for TCP connections and hands them to onConnection, if it is set, as TcpConnections of
 * their own. A Link, shared by the listener and the pending accept, starts the next accept when
 * one has ended, until the listener's destructor clears `owner` and closes the acceptor.
 */
#include "device/tcp_listener.h"

#include "device/device.h"
#include "device/tcp_connection.h"

#include <asio.hpp>

using asio::ip::tcp;

// `owner` is null as soon as nobody may hear of it any more.
struct TcpListener::Link : std::enable_shared_from_this<Link> {
    Link(Device& device, TcpListener* owner, asio::io_context& context)
        : device(device),
          owner(owner),
          acceptor(context)
    {
        std::error_code error;
        acceptor.open(tcp::v6(), error);
        acceptor.set_option(asio::ip::v6_only(false), error); // One socket for both kinds of addresses.
        // Port 0 lets the system choose a free one, which port() reads back. If open() failed,
        // this fails too, so one check covers both.
        acceptor.bind({ tcp::v6(), 0 }, error);
        if (error) { // This machine has only the older kind.
            acceptor = tcp::acceptor(context, tcp::v4());
            acceptor.bind({ tcp::v4(), 0 }, error);
        }
        acceptor.listen(asio::socket_base::max_listen_connections, error);
        if (error)
            throw Error("Can't listen: " + error.message());
    }

    void accept()
    {
        acceptor.async_accept([link = shared_from_this()](auto error, tcp::socket socket) {
            if (!link->owner)
                return;
            if (!error && link->owner->onConnection)
                link->device.guard([&] {
                    // Copied, since the callback may destroy the listener and its onConnection
                    // with it.
                    const auto callback = link->owner->onConnection;
                    callback(std::make_unique<TcpConnection>(link->device, std::move(socket)));
                });
            if (link->owner)
                link->accept();
        });
    }

    Device& device;
    TcpListener* owner;
    tcp::acceptor acceptor;
};

TcpListener::TcpListener(Device& device, asio::io_context& context)
    : m_link(std::make_shared<Link>(device, this, context))
{
    // Not in Link's constructor, where shared_from_this() can't work yet.
    m_link->accept();
}

TcpListener::~TcpListener()
{
    m_link->owner = nullptr;
    std::error_code ignored;
    m_link->acceptor.close(ignored);
}

int TcpListener::port() const { return m_link->acceptor.local_endpoint().port(); }
