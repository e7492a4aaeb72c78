/*
 * Moves bytes between a socket that never blocks and the owner's polls: what arrives goes to
 * take(), what is to leave waits in m_outgoing.
 */
#include "server/peer.h"

#include <asio/buffer.hpp>

#include <algorithm>
#include <array>

Peer::Peer(asio::ip::tcp::socket socket) : m_socket(std::move(socket))
{
    m_socket.non_blocking(true);
    m_socket.set_option(asio::ip::tcp::no_delay(true));
}

bool Peer::poll(std::size_t piece)
{
    const bool hasRead = isOpen() && read();
    const bool hasWritten = isOpen() && !m_outgoing.empty() && write(piece);
    // The last words must be out before the connection closes.
    if (m_isLast && m_outgoing.empty())
        hangUp();
    return hasRead || hasWritten;
}

bool Peer::read()
{
    std::array<char, 65536> buffer;
    std::error_code error;
    const std::size_t length = m_socket.read_some(asio::buffer(buffer), error);
    if (error == asio::error::would_block)
        return false;
    // The other side's closing arrives as an error too.
    if (error)
        hangUp();
    else
        take({ buffer.data(), length });
    return true;
}

bool Peer::write(std::size_t piece)
{
    std::error_code error;
    const std::size_t length
        = m_socket.write_some(asio::buffer(m_outgoing.data(), std::min(piece, m_outgoing.size())), error);
    m_outgoing.erase(0, length);
    // A full socket is no failure: the unsent bytes stay for the next poll.
    if (error && error != asio::error::would_block)
        hangUp();
    return !error;
}

void Peer::hangUp()
{
    std::error_code ignored;
    m_socket.close(ignored);
}

std::string Peer::host() const { return m_socket.local_endpoint().address().to_string(); }
