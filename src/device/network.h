// TCP and HTTP. Callbacks come on the game's thread, before a frame; none comes after close() or the end of a handle.

#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

class Connection {
public:
    virtual ~Connection() = default;
    virtual bool isConnected() const = 0;
    virtual void write(std::string_view bytes) = 0; // Throws when it is not connected.
    virtual void close() = 0;

    std::function<void()> onConnect;
    std::function<void(std::string_view bytes)> onData;
    std::function<void()> onClose; // The peer has closed, or is gone.
    std::function<void(const std::string& reason)> onFailure; // The connection could not be made.
};

// Takes what others connect.
class Listener {
public:
    virtual ~Listener() = default;
    virtual int port() const = 0;

    std::function<void(std::unique_ptr<Connection>)> onConnection;
};

// Short messages to everybody on this machine and its networks who has joined the same group. Anybody may send them.
class Multicast {
public:
    virtual ~Multicast() = default;
    virtual void send(std::string_view bytes) = 0; // Lost without notice when it can't be sent.

    std::function<void(std::string_view bytes, const std::string& host)> onData; // One may come several times.
};

// Messages between programs of one user on this machine, each of which has a name of its own.
class LocalChannel {
public:
    virtual ~LocalChannel() = default;
    virtual bool isOpen() const = 0; // False when another program has the name: then this one can only send.
    virtual void send(const std::string& receiver, std::string_view bytes) = 0; // Lost if nobody has that name.

    std::function<void(std::string_view bytes, const std::string& sender)> onMessage; // A sender without a name: "".
};

struct HttpRequest {
    std::string address;
    bool isPost = false;
    std::string body = "";
    std::string contentType = "application/x-www-form-urlencoded";
    std::size_t longest = 512 << 20; // The longest answer, in bytes. A longer one fails.
    double silence = 30000; // Milliseconds without a byte after which it fails.

    std::function<void(double loaded, double total)> onProgress = nullptr; // The total is 0 while unknown.
    std::function<void(std::string body)> onDone = nullptr; // Called only for a status from 200 to 299.
    std::function<void(const std::string& reason)> onFailure = nullptr;
};

// Closes its transfer when it goes.
class Transfer {
public:
    virtual ~Transfer() = default;
    virtual void close() = 0;
};

struct NetworkInterface {
    std::string name;
    bool isActive = false;
};

class Network {
public:
    virtual ~Network() = default;
    [[nodiscard]] virtual std::unique_ptr<Connection> connect(const std::string& host, int port) = 0;
    [[nodiscard]] virtual std::unique_ptr<Listener> listen() = 0; // On a port that is free. Throws when it can't.
    [[nodiscard]] virtual std::unique_ptr<Multicast> join(const std::string& group, int port) = 0; // An IPv6 address.
    [[nodiscard]] virtual std::unique_ptr<LocalChannel> openChannel(const std::string& name) = 0;
    [[nodiscard]] virtual std::unique_ptr<Transfer> request(HttpRequest) = 0;
    virtual std::vector<NetworkInterface> interfaces() const = 0;
    virtual bool poll() = 0; // Delivers what has come; false when there was nothing.
};
