// One connection to the server. Nothing here waits: a peer reads and writes when it is polled.

#pragma once

#include <asio/ip/tcp.hpp>

#include <string>
#include <string_view>

class Peer {
public:
    explicit Peer(asio::ip::tcp::socket socket);
    virtual ~Peer() = default;

    bool poll(std::size_t piece); // Sends as many bytes at a time. False when there was nothing to do.
    void send(std::string_view bytes) { m_outgoing += m_isLast ? "" : bytes; }
    void hangUp();
    void hangUpAfterSending() { m_isLast = true; }
    bool isOpen() const { return m_socket.is_open(); }
    std::string host() const; // The name under which the client found the server.

protected:
    virtual void take(std::string_view bytes) = 0; // Throws DamagedData.

    std::string m_outgoing; // Leaves with the next poll.

private:
    bool read();
    bool write(std::size_t piece);

    asio::ip::tcp::socket m_socket;
    bool m_isLast = false;
};
