// A server on this machine that a test works by hand.

#pragma once

#include "device/hand/hand_device.h"

#include <asio.hpp>

#include <list>

class Server {
    asio::io_context m_context; // Outlives its sockets.

public:
    struct Peer {
        explicit Peer(asio::ip::tcp::socket socket) : socket(std::move(socket)) { }
        void send(std::string_view bytes)
        {
            std::error_code ignored;
            socket.non_blocking(false);
            asio::write(socket, asio::buffer(bytes), ignored);
        }

        asio::ip::tcp::socket socket;
        std::string received;
        std::array<char, 65536> buffer;
    };

    explicit Server(HandDevice& device) : m_device(device)
    {
        accept();
        device.pollPeer = [this] {
            m_context.restart();
            return m_context.poll() > 0;
        };
    }
    ~Server() { m_device.pollPeer = nullptr; }

    int port() const { return m_acceptor.local_endpoint().port(); }
    std::string address(const std::string& path) const { return "http://127.0.0.1:" + std::to_string(port()) + path; }

    std::function<void(Peer&)> onConnect;
    std::function<void(Peer&)> onData;
    std::list<Peer> peers;

private:
    void accept()
    {
        m_acceptor.async_accept([this](auto error, asio::ip::tcp::socket socket) {
            if (error)
                return;
            socket.set_option(asio::ip::tcp::no_delay(true));
            Peer& peer = peers.emplace_back(std::move(socket));
            if (onConnect)
                onConnect(peer);
            read(peer);
            accept();
        });
    }

    void read(Peer& peer)
    {
        peer.socket.async_read_some(asio::buffer(peer.buffer), [this, &peer](auto error, std::size_t length) {
            if (error)
                return;
            peer.received.append(peer.buffer.data(), length);
            if (onData)
                onData(peer);
            read(peer);
        });
    }

    HandDevice& m_device;
    asio::ip::tcp::acceptor m_acceptor{ m_context, { asio::ip::address_v4::loopback(), 0 } };
};
