/*
 * Checks single downloads against a server that the test plays itself. Each download sends
 * progress as a speed and a share, then hands its result to a callback, with null for a failure.
 * Both end up in one string, in order. Time is counted in frames, so the tests step the device
 * exactly up to a limit and then one frame beyond it.
 */
#include "assets/Net_UpdataSource.h"

#include "assets/loaded_assets.h"
#include "device/server.h"
#include "object/json.h"
#include "warnings.h"

namespace {

struct Downloads : LoadedAssets {
    Downloads()
    {
        // Turns frames into seconds: 4 KB in three frames is 4 / 0.1 = 40 KB a second, and 150
        // frames are 5 seconds.
        Config::playSpeedTrue = 30;
        MainManager::getInstence()->MEM->addListenF(
            "更新进度", Function([this](const Value& progress) { heard += writeJson(progress); }));
    }
    void start(const char* type, double from = 0, double to = 1)
    {
        heard.clear();
        make<Net_UpdataSource>(
            type, server.address("/file"), [this](const Value& result) { heard += Config::toStringF(result); }, from,
            to);
    }
    void answer(std::string_view bytes)
    {
        // Answers the newest connection, so a test has to step after start() until there is one.
        server.peers.back().send(bytes);
        device.step();
    }

    Server server{ device };
    std::string heard;
};

} // namespace

TEST_F(Downloads, TellSpeedAndShare)
{
    // The share runs from 0.5 to 1, so half of the body gives 0.5 + 0.5 * 0.5 = 0.75.
    start("文本", 0.5, 1);
    device.step(2);
    EXPECT_NE(server.peers.back().received.find("GET /file?A=0."), std::string::npos);
    answer("HTTP/1.1 200 OK\r\nContent-Length: 8192\r\n\r\n" + std::string(4096, 'a'));
    EXPECT_EQ(heard, R"(["40.00",0.75])") << "4 KB in three frames";
    heard.clear();
    device.step(2);
    answer(std::string(4096, 'b'));
    EXPECT_EQ(heard.substr(0, 16), R"(["40.00",1]aaaaa)");
}

TEST_F(Downloads, GiveUpWithoutProgress)
{
    expectWarning("下载超时");
    start("byte");
    device.step(150);
    EXPECT_EQ(heard, "");
    device.step();
    EXPECT_EQ(heard, "null");
    EXPECT_NE(log.find("下载超时"), log.npos);

    start("byte"); // A steady one takes as long as it takes.
    device.step(2);
    answer("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\n");
    // A byte every ten frames makes 990 frames in all, far beyond the limit of 150. Only the time
    // since the last progress counts.
    for (int piece = 0; piece < 99; ++piece) {
        answer("x");
        device.step(9);
    }
    EXPECT_EQ(heard.find("null"), heard.npos);
    answer("x");
    EXPECT_NE(heard.find("Bytes"), heard.npos) << heard;
}

TEST_F(Downloads, GiveNullForWhatFails)
{
    expectWarning("Can't load http");
    expectWarning("下载超时");
    start("pic");
    device.step(2);
    // The transfer itself succeeds, but "no" is not a picture.
    answer("HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nno");
    EXPECT_TRUE(heard.ends_with("null")) << heard;
    start("byte");
    device.step(2);
    answer("HTTP/1.1 404 Not Found\r\nContent-Length: 0\r\n\r\n");
    EXPECT_EQ(heard, "null");
    // One second is 30 frames, so null comes with the 31st.
    Net_UpdataSource::time超时 = 1;
    start("no type");
    device.step(30);
    EXPECT_EQ(heard, "");
    device.step();
    EXPECT_EQ(heard, "null");
}
