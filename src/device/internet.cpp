#include "device/internet.h"

#include "device/multicast_group.h"
#include "device/tcp_connection.h"
#include "device/tcp_listener.h"
#include "device/user_channel.h"

#include <algorithm>
#include <ifaddrs.h>
#include <net/if.h>

std::unique_ptr<Connection> Internet::connect(const std::string& host, int port)
{
    return std::make_unique<TcpConnection>(m_device, m_context, m_lookUps, host, port);
}

std::unique_ptr<Listener> Internet::listen() { return std::make_unique<TcpListener>(m_device, m_context); }

std::unique_ptr<Multicast> Internet::join(const std::string& group, int port)
{
    return std::make_unique<MulticastGroup>(m_device, m_context, group, port);
}

std::unique_ptr<LocalChannel> Internet::openChannel(const std::string& name)
{
    return std::make_unique<UserChannel>(m_device, m_context, name);
}

std::vector<NetworkInterface> Internet::interfaces() const
{
    std::vector<NetworkInterface> found;
    ifaddrs* addresses = nullptr;
    if (::getifaddrs(&addresses) != 0)
        return found;
    for (const ifaddrs* address = addresses; address;
         address = address->ifa_next) // An interface comes once for each of its addresses.
        if (!(address->ifa_flags & IFF_LOOPBACK)
            && std::ranges::find(found, std::string_view(address->ifa_name), &NetworkInterface::name) == found.end())
            found.push_back(
                { address->ifa_name, (address->ifa_flags & (IFF_UP | IFF_RUNNING)) == (IFF_UP | IFF_RUNNING) });
    ::freeifaddrs(addresses);
    return found;
}

bool Internet::poll()
{
    bool isBusy = m_http.poll();
    m_context.restart();
    for (int count = 0; count < 1000 && m_context.poll_one() > 0; ++count) // A flood must not hold up the frame.
        isBusy = true;
    return isBusy;
}
