#include "device/multicast_group.h"

#include "device/device.h"

#include <asio.hpp>

#include <array>
#include <net/if.h>

using asio::ip::udp;
namespace multicast = asio::ip::multicast;

// Programs on one machine meet here, since systems carry no IPv6 groups over the loopback interface.
static constexpr const char* loopbackGroup = "239.255.255.255";

static std::vector<unsigned> interfaceNumbers()
{
    std::vector<unsigned> numbers;
    struct if_nameindex* const all = ::if_nameindex();
    for (const auto* one = all; one && one->if_index != 0; ++one)
        numbers.push_back(one->if_index);
    ::if_freenameindex(all);
    return numbers;
}

// One kind of addresses. `owner` is null as soon as nobody may hear of it any more.
struct MulticastGroup::Link : std::enable_shared_from_this<Link> {
    Link(Device& device, MulticastGroup* owner, asio::io_context& context, udp kind, const std::string& group, int port)
        : device(device),
          owner(owner),
          socket(context),
          target(asio::ip::make_address(group), static_cast<unsigned short>(port))
    {
        std::error_code ignored; // What this machine lacks is left out.
        socket.open(kind, ignored);
        socket.set_option(asio::socket_base::reuse_address(true), ignored);
        if (kind == udp::v6())
            socket.set_option(asio::ip::v6_only(true), ignored);
        socket.bind({ kind, target.port() }, ignored);
        socket.set_option(multicast::enable_loopback(true), ignored);
        socket.non_blocking(true, ignored);
    }

    void joinLoopback()
    {
        std::error_code ignored;
        const auto loopback = asio::ip::address_v4::loopback();
        socket.set_option(multicast::join_group(target.address().to_v4(), loopback), ignored);
        socket.set_option(multicast::outbound_interface(loopback), ignored);
    }

    void joinEverywhere()
    {
        for (const unsigned number : interfaceNumbers()) {
            std::error_code error;
            socket.set_option(multicast::join_group(target.address().to_v6(), number), error);
            if (!error)
                interfaces.push_back(number);
        }
    }

    void receive()
    {
        socket.async_receive_from(
            asio::buffer(incoming), sender, [link = shared_from_this()](auto error, std::size_t length) {
                if (!link->owner || (error && error != asio::error::connection_refused))
                    return;
                if (!error)
                    link->device.tell(link->owner->onData, std::string_view(link->incoming.data(), length),
                        link->sender.address().to_string());
                if (link->owner)
                    link->receive();
            });
    }

    void send(std::string_view bytes)
    {
        std::error_code ignored;
        if (interfaces.empty())
            socket.send_to(asio::buffer(bytes), target, 0, ignored);
        for (const unsigned number : interfaces) {
            socket.set_option(multicast::outbound_interface(number), ignored);
            socket.send_to(asio::buffer(bytes), target, 0, ignored);
        }
    }

    Device& device;
    MulticastGroup* owner;
    udp::socket socket;
    udp::endpoint target;
    udp::endpoint sender;
    std::vector<unsigned> interfaces;
    std::array<char, 1500> incoming; // More does not fit into a message.
};

MulticastGroup::MulticastGroup(Device& device, asio::io_context& context, const std::string& group, int port)
{
    m_links.push_back(std::make_shared<Link>(device, this, context, udp::v6(), group, port));
    m_links.back()->joinEverywhere();
    m_links.push_back(std::make_shared<Link>(device, this, context, udp::v4(), loopbackGroup, port));
    m_links.back()->joinLoopback();
    for (const auto& link : m_links)
        link->receive();
}

MulticastGroup::~MulticastGroup()
{
    for (const auto& link : m_links) {
        link->owner = nullptr;
        std::error_code ignored;
        link->socket.close(ignored);
    }
}

void MulticastGroup::send(std::string_view bytes)
{
    for (const auto& link : m_links)
        link->send(bytes);
}
