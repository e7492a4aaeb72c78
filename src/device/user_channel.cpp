#include "device/user_channel.h"

#include "device/device.h"

#include <asio.hpp>

#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

using Protocol = asio::local::datagram_protocol;

static constexpr std::size_t longestMessage = 200'000; // What systems let pass in one piece.

// A folder that only this user can enter, so that no other one can send or listen.
static std::string channelFolder()
{
    if (const char* const given = std::getenv("XDG_RUNTIME_DIR"))
        return given;
    const std::string path = std::filesystem::temp_directory_path() / ("channels-" + std::to_string(::getuid()));
    ::mkdir(path.c_str(), 0700);
    struct stat found { };
    const bool isOwn = ::lstat(path.c_str(), &found) == 0 && S_ISDIR(found.st_mode) && found.st_uid == ::getuid()
        && (found.st_mode & 077) == 0;
    return isOwn ? path : "";
}

// Nothing for a name that does not fit into an address, or would leave the folder.
static std::optional<Protocol::endpoint> placeOf(const std::string& name)
{
    const std::string place = channelFolder() + "/" + name;
    if (channelFolder().empty() || name.empty() || name.find('/') != name.npos || place.size() > 100)
        return std::nullopt;
    return Protocol::endpoint(place);
}

// `owner` is null as soon as nobody may hear of it any more.
struct UserChannel::Link : std::enable_shared_from_this<Link> {
    Link(Device& device, UserChannel* owner, asio::io_context& context)
        : device(device),
          owner(owner),
          socket(context, Protocol()),
          incoming(longestMessage, '\0')
    {
        std::error_code ignored;
        socket.set_option(asio::socket_base::send_buffer_size(longestMessage), ignored);
        socket.non_blocking(true, ignored);
    }

    void open(const Protocol::endpoint& place)
    {
        std::error_code error;
        Protocol::socket visitor(socket.get_executor(), Protocol());
        visitor.connect(place, error);
        if (!error)
            return; // Somebody listens there. Else a program has left the name behind that ended badly.
        ::unlink(place.path().c_str());
        socket.bind(place, error);
        isOpen = !error;
        if (isOpen)
            receive();
    }

    void receive()
    {
        socket.async_receive_from(
            asio::buffer(incoming), sender, [link = shared_from_this()](auto error, std::size_t length) {
                if (!link->owner || error)
                    return;
                const std::string path = link->sender.path();
                link->device.tell(link->owner->onMessage, std::string_view(link->incoming.data(), length),
                    path.substr(path.rfind('/') + 1));
                if (link->owner)
                    link->receive();
            });
    }

    Device& device;
    UserChannel* owner;
    Protocol::socket socket;
    Protocol::endpoint sender;
    std::string incoming;
    bool isOpen = false;
};

UserChannel::UserChannel(Device& device, asio::io_context& context, const std::string& name)
    : m_link(std::make_shared<Link>(device, this, context))
{
    if (const auto place = placeOf(name))
        m_link->open(*place);
}

UserChannel::~UserChannel()
{
    m_link->owner = nullptr;
    std::error_code ignored;
    if (m_link->isOpen)
        ::unlink(m_link->socket.local_endpoint(ignored).path().c_str());
    m_link->socket.close(ignored);
}

bool UserChannel::isOpen() const { return m_link->isOpen; }

void UserChannel::send(const std::string& receiver, std::string_view bytes)
{
    std::error_code ignored;
    if (const auto place = placeOf(receiver))
        m_link->socket.send_to(asio::buffer(bytes), *place, 0, ignored);
}
