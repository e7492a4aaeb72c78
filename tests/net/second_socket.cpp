#include "device/server.h"
#include "net/MySocket.h"
#include "net/client.h"
#include "warnings.h"
#include "wire/frames.h"

namespace {

class SecondSocket : public Client {
protected:
    SecondSocket()
    {
        Config::playSpeedTrue = 30;
        second = make<MySocket>();
        second->Fun连接 = hear("connected");
        second->Fun断开 = [this] { heard += "closed "; };
        second->onConnect("127.0.0.1", server.port());
        device.step();
    }
    ~SecondSocket() override { second->destroyF(); }

    void push(std::string_view bytes)
    {
        server.peers.back().send(bytes);
        device.step();
    }
    Function hearBytes(const std::string& name)
    {
        return [this, name](const Ref<Bytes>& bytes) { heard += name + ":" + std::to_string(bytes->length()) + " "; };
    }

    Server server{ device };
    Ref<MySocket> second;
};

} // namespace

TEST_F(SecondSocket, SendsAgainWhenNothingComes)
{
    const std::string frame = frameToServer(0, 7, "");
    const auto sentAfter = [&](int seconds) {
        device.step(seconds * 30);
        return server.peers.back().received.size() / frame.size();
    };
    second->Num超时重发 = 1;
    second->sendMessage(7, nullptr);
    EXPECT_EQ(sentAfter(9), 1u);
    EXPECT_EQ(sentAfter(2), 2u);
    EXPECT_EQ(server.peers.back().received, frame + frame);
    push(frameToClient(8, "")); // Any frame will do.
    EXPECT_EQ(sentAfter(30), 2u);
    second->sendMessage(7, nullptr);
    EXPECT_EQ(sentAfter(30), 4u);
    EXPECT_EQ(heard, "connected:true closed ");
    EXPECT_FALSE(second->isConnect());
}

TEST_F(SecondSocket, GivesFramesToListenersOrWhole)
{
    expectWarning("a frame of -");
    second->addCmdListener(7, hearBytes("payload"));
    second->Fun数据 = hearBytes("frame");
    second->pause(true);
    push(frameToClient(7, "abc"));
    EXPECT_EQ(takeHeard(), "connected:true ");
    second->pause(false);
    second->is独立 = false;
    push(frameToClient(7, "abc"));
    push(std::string("\0\0\0\0\xFF", 5));
    push("\xFF\xFF\xFF");
    EXPECT_EQ(takeHeard(), "payload:3 frame:5 frame:0 closed ");
}
