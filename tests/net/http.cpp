#include "device/server.h"
#include "net/DoMain.h"
#include "net/Net_HttpRequest.h"
#include "net/client.h"
#include "server/game_server.h"
#include "warnings.h"
#include "wire/sequence.h"

#include <fstream>

namespace {

class Web : public Client {
protected:
    Web()
    {
        device.pollPeer = [this] { return server.poll(); };
        server.log = [](std::string_view) {};
    }
    ~Web() override { device.pollPeer = nullptr; }

    std::string address(const std::string& path) const
    {
        return "http://127.0.0.1:" + std::to_string(server.httpPort()) + path;
    }
    void offer(const std::string& name, const std::string& content)
    {
        device.files().write(device.files().storage() + "/server/updates/" + name, content);
    }

    GameServer server{ { .folder = device.files().storage() + "/server" } };
};

} // namespace

TEST_F(Web, RequestsAlwaysAnswer)
{
    expectWarning("Can't load http");
    expectWarning("没有要上传的数据");
    expectWarning("GET方式的data格式错误，必须是Object或者String格式");
    offer("a", "剑\n");
    const struct {
        std::string path;
        Value data;
        bool isPost;
        const char* answer;
    } cases[] = {
        { "/updates/a", nullptr, false, "\"剑\\n\"" }, { "/updates/a", record({ { "b", 1 } }), false, "\"剑\\n\"" },
        { "/updates/../key", nullptr, false, "null" }, { "/updates/%2e%2e/key", nullptr, false, "null" },
        { "/nowhere", "b=1", true, "null" }, { "/SendError?", "message=第一", true, "\"ok\"" },
        { "/SendError?", nullptr, true, "null" }, // Nothing to send.
        { "/updates/a", 1, false, "null" }, // The address is no query.
    };
    for (const auto& [path, data, isPost, answer] : cases) {
        make<Net_HttpRequest>(address(path), data, hear("answer"), isPost);
        device.step(2);
        EXPECT_EQ(takeHeard(), "answer:" + std::string(answer) + " ") << path;
    }
    EXPECT_EQ(device.files().read(device.files().storage() + "/server/SendError.txt"), "message=第一\n\n");
    server.tell("away");
    make<Net_HttpRequest>(address("/updates/a"), nullptr, hear("answer"));
    device.step(2);
    EXPECT_EQ(takeHeard(), "answer:null ");
}

TEST_F(Web, QueriesStandInTheAddress)
{
    const std::pair<Value, const char*> cases[] = {
        { record({ { "a", 1 }, { "b", "x" } }), "a=1&b=x" },
        { "a=1&b=x", "a=1&b=x" },
    };
    Server server(device);
    for (const auto& [data, query] : cases)
        for (const bool isBase64 : { false, true }) {
            make<Net_HttpRequest>(server.address("/x"), data, nullptr, false, isBase64);
            device.step();
            const std::string& request = server.peers.back().received;
            EXPECT_EQ(
                request.substr(0, request.find(" HTTP")), std::string("GET /x?") + (isBase64 ? "YT0xJmI9eA==" : query));
        }
    make<Net_HttpRequest>(server.address("/x"), list({ 5, "a" }), nullptr, true);
    device.step();
    EXPECT_TRUE(server.peers.back().received.ends_with(std::string("\r\n\r\n\1\5\4\0\1a", 10)));
}

// The numbers may stand anywhere in the address. Here they tell hosts apart that are one.

TEST_F(Web, DiscoveryTakesTheFirstHostThatAnswers)
{
    int fifth = 1;
    for (int step = 0; step < 4; ++step)
        fifth = nextSequenceNumber(fifth);
    offer(std::to_string(fifth), "welcome");
    const Ref<DoMain> search = make<DoMain>(address("/updates/?"), nullptr, hear("found"), hear("nothing"));
    device.step(5);
    EXPECT_EQ(takeHeard(), R"(found:"127.0.0.1" )");
    EXPECT_EQ(search->回调, "welcome");
    EXPECT_EQ(search->url(), address("/updates/" + std::to_string(fifth)));

    // The next search begins behind that host, and finds nothing until it comes round again.
    const auto searchAgain = [&] {
        make<DoMain>(address("/updates/?"), nullptr, hear("found"), [&] { heard += "nothing "; });
        device.step(10);
        return takeHeard();
    };
    EXPECT_EQ(searchAgain(), "nothing ");
    EXPECT_EQ(searchAgain(), R"(found:"127.0.0.1" )");
}

TEST_F(Web, DiscoveryAsksASingleHostOnce)
{
    offer("checkServer", "");
    make<DoMain>(address("/updates/checkServer"), nullptr, hear("found"), hear("nothing"));
    device.step(5);
    EXPECT_EQ(takeHeard(), R"(found:"127.0.0.1" )");
    make<DoMain>(address("/updates/nobody"), nullptr, hear("found"), [&] { heard += "nothing "; });
    device.step(5);
    EXPECT_EQ(takeHeard(), "nothing ");
}

TEST_F(Web, DiscoveryGivesUpOnSilentHosts)
{
    server.tell("silent");
    make<DoMain>(address("/checkServer?"), nullptr, hear("found"), [&] { heard += "nothing "; });
    device.step(29 * 30); // Eleven hosts, five at a time, ten seconds each
    EXPECT_EQ(takeHeard(), "");
    device.step(2 * 30);
    EXPECT_EQ(takeHeard(), "nothing ");

    make<DoMain>(address("/checkServer?"), nullptr, hear("found"), [&] { heard += "nothing "; });
    device.step(9 * 30);
    server.tell("talk");
    device.step(5);
    EXPECT_EQ(takeHeard(), R"(found:"127.0.0.1" )");
}
