#include "device/server.h"
#include "net/CmdRand.h"
#include "net/client.h"
#include "warnings.h"
#include "wire/frames.h"
#include "wire/numbers.h"
#include "wire/sequence.h"
#include "wire/tagged_values.h"

using namespace std::string_literals;

namespace {

constexpr const char* failure = R"({"结果":false,"失败原因":"无法连接到服务器"} )";

std::string encode(const char* json)
{
    std::string payload;
    appendTagged(payload, parseJson(json));
    return payload;
}

// The other end of the socket is worked by hand, byte by byte.
class CommandSocket : public Client {
protected:
    CommandSocket()
    {
        connect(server.port());
        CmdRand::getInstance()->setSeed(1);
    }

    // What arrived since the last time, one frame a word: "SEQUENCE/COMMAND:BYTES", the first sequence number being 1.
    std::string takeSent()
    {
        device.step();
        std::string frames;
        FrameReader reader(6);
        reader.add(std::exchange(server.peers.back().received, ""));
        while (const auto frame = reader.next()) {
            std::string_view rest = *frame;
            const auto sequence = takeNumber<std::int32_t>(rest);
            const auto command = takeNumber<std::uint16_t>(rest);
            int number = 0;
            for (int step = 1; sequence != 0 && step != sequence && number < 100; ++number)
                step = nextSequenceNumber(step);
            frames += std::to_string(number) + "/" + std::to_string(command) + ":" + std::to_string(rest.size()) + " ";
        }
        return frames;
    }
    void push(std::string_view bytes)
    {
        server.peers.back().send(bytes);
        device.step();
    }
    void answer(int command, const char* json) { push(frameToClient(command, encode(json))); }

    template <class Command>
    void ask(const std::string& name = "", bool isSequenced = true)
    {
        const Ref<Command> command = make<Command>();
        if (!name.empty())
            command->funAddListener(hear(name), true);
        command->sendF(isSequenced);
    }

    Server server{ device };
};

} // namespace

TEST_F(CommandSocket, SendsOneAwaitedCommandAtATime)
{
    ask<CMD102>("a");
    ask<CMD101>(); // The command waits too, though nobody hears its answer.
    ask<CMD103>("c");
    ask<CMD121>("", false);
    EXPECT_EQ(takeSent(), "1/102:0 0/121:0 ");
    answer(121, "1");
    EXPECT_EQ(takeSent(), "");
    answer(102, "2");
    EXPECT_EQ(takeSent(), "2/101:0 ");
    answer(101, "3");
    EXPECT_EQ(takeSent(), "3/103:0 ");
    ask<CMD134>("d", false); // The command takes the place of the awaited one.
    answer(103, "4");
    ask<CMD104>("e");
    EXPECT_EQ(takeSent(), "0/134:0 ");
    answer(134, "5");
    EXPECT_EQ(takeSent(), "4/104:0 ");
    EXPECT_EQ(heard, "a:2 c:4 d:5 ");
}

TEST_F(CommandSocket, DeliversFramesHoweverTheyArrive)
{
    const Ref<CMD101> values = make<CMD101>();
    values->funAddListener(hear("v"));
    const std::string frames
        = frameToClient(101, encode("1")) + frameToClient(101, "") + frameToClient(101, encode("[2,3]"));
    for (const std::size_t piece : { 100, 1, 4, 9 }) {
        for (std::size_t at = 0; at < frames.size(); at += piece)
            push(std::string_view(frames).substr(at, piece));
        EXPECT_EQ(takeHeard(), "v:1 v:null v:[2,3] ") << "in pieces of " << piece;
    }
    values->destroyF();
    push(frames);
    EXPECT_EQ(heard, "");
}

TEST_F(CommandSocket, AnswersTheHeartbeatAlsoDuringAPause)
{
    const Ref<CMD101> values = make<CMD101>();
    values->funAddListener(hear("v"));
    socket->pause(true);
    push(frameToClient(101, encode("1")) + frameToClient(1, "") + frameToClient(101, encode("2")));
    EXPECT_EQ(server.peers.back().received, "\0\0\0\6\0\0\0\0\0\1"s);
    EXPECT_EQ(heard, "");
    socket->pause(false);
    answer(101, "3");
    EXPECT_EQ(heard, "v:1 v:2 v:3 ");
}

TEST_F(CommandSocket, AnswersForALostServerBeforeTheLogin)
{
    expectWarning("超时关闭socket！");
    expectWarning("Socket未连接！");
    const auto askAll = [this] {
        ask<CMD131>("a");
        ask<CMD101>();
        ask<CMD102>("b");
    };
    askAll();
    device.step(7 * 30);
    EXPECT_EQ(heard, "");
    device.step(2 * 30); // Eight seconds without an answer end the connection.
    EXPECT_EQ(takeHeard(), "a:"s + failure + "b:" + failure);
    EXPECT_FALSE(socket->nowFlag);
    EXPECT_EQ(socket->SaveCMD, -1);

    ask<CMD131>("c");
    EXPECT_EQ(takeHeard(), R"(c:{"结果":false,"失败原因":"网络未连接"} )");

    connect(server.port());
    askAll();
    socket->pause(true); // The failure is held like any other answer.
    server.peers.back().socket.close();
    device.step();
    EXPECT_EQ(heard, "");
    socket->pause(false);
    EXPECT_EQ(heard, "a:"s + failure + "b:" + failure);
}

TEST_F(CommandSocket, SendsTheSameFrameAgainAfterALossBehindTheLogin)
{
    int losses = 0;
    MainManager::_instence->MEM->addListenF(MgsSocket::Event_Close, [&] { ++losses; });
    socket->needCloseEvent = true;
    ask<CMD102>("a");
    ask<CMD103>("b");
    device.step();
    const std::string first = server.peers.back().received;
    push(frameToClient(102, encode("1")).substr(0, 5)); // Nobody joins this to what comes next.
    server.peers.back().socket.close();
    device.step();
    EXPECT_EQ(losses, 1);

    connect(server.port());
    const Ref<CMD100> login = make<CMD100>();
    login->funAddListener([&] { socket->onSendCache([&] { heard += "done "; }); }, true);
    login->sendF(false);
    EXPECT_EQ(takeSent(), "0/100:0 ");
    answer(100, "true");
    EXPECT_EQ(server.peers.back().received, first);
    EXPECT_EQ(takeSent(), "1/102:0 ");
    answer(102, "1");
    EXPECT_EQ(takeSent(), "2/103:0 ");
    answer(103, "2");
    EXPECT_EQ(heard, "a:1 b:2 done ");
    EXPECT_EQ(losses, 1);
}

TEST_F(CommandSocket, AwaitsWhatIsAskedFromWithinAReply)
{
    const Ref<CMD100> guest = make<CMD100>();
    guest->funAddListener([this] { ask<CMD100>("login", false); }, true); // The very same frame once more.
    guest->sendF(false);
    device.step();
    answer(100, "1");
    EXPECT_EQ(socket->SaveCMD, 100);
    server.peers.back().socket.close();
    device.step();
    EXPECT_EQ(heard, "login:"s + failure) << "at once, not when its time is up";
}

TEST_F(CommandSocket, ClosesOnWhatItCannotRead)
{
    expectWarning("a frame of");
    expectWarning("a frame of -");
    expectWarning("bytes are announced,");
    const std::string cases[] = {
        "\0\0\0\1\0"s, // No room for a command
        "\xFF\xFF\xFF\xFF\0"s, "\x7F\0\0\0\0"s,
        frameToClient(102, "\x04\xFF\xFFx"s), // and a text that is longer than its frame.
    };
    for (const std::string& bytes : cases) {
        connect(server.port());
        ask<CMD102>("a");
        push(bytes);
        EXPECT_EQ(takeHeard(), "a:"s + failure) << testing::PrintToString(bytes);
        EXPECT_FALSE(socket->nowFlag);
    }
}

TEST_F(CommandSocket, TellsWhetherItConnected)
{
    socket->closeSocket();
    const int port = server.port();
    for (const int target : { port, 1 }) {
        socket->Fun_connect = hear("connected");
        socket->connectF(nullptr, target);
        device.step(2);
        socket->closeSocket();
    }
    EXPECT_EQ(heard, "connected:true connected:false ");
}

TEST_F(CommandSocket, CommandsTellTheirListeners)
{
    const Ref<CMD106> command = make<CMD106>();
    const Function always = hear("always");
    command->funAddListener(
        [&](const Value&) {
            heard += "once ";
            command->funcRemoveListener(always);
            command->funAddListener(hear("late"), true);
        },
        true);
    command->funAddListener(always);
    command->funAddListener(hear("last"));
    answer(106, "1");
    EXPECT_EQ(takeHeard(), "once last:1 late:1 ");
    answer(106, "2");
    EXPECT_EQ(takeHeard(), "last:2 ");

    const Ref<CMD001> lists = make<CMD001>();
    EXPECT_THROW(lists->writeValue_Dic("a", 1), Error);
    EXPECT_THROW(command->writeValueF_Arr(list()), Error);
    lists->writeValueF_Arr(list({ 5, "a" }));
    lists->sendF();
    device.step();
    EXPECT_TRUE(server.peers.back().received.ends_with("\0\1\1\5\4\0\1a"s));
}

TEST(SequenceNumbers, FollowTheSeed)
{
    const Ref<CmdRand> numbers = CmdRand::getInstance();
    EXPECT_EQ(numbers->next(), 0);
    numbers->setSeed(7);
    EXPECT_EQ(numbers->next(), nextSequenceNumber(7));
    EXPECT_EQ(numbers->next(), nextSequenceNumber(nextSequenceNumber(7)));
    numbers->setSeed(7);
    numbers->next();
    numbers->setSeed(7); // The same number never comes twice in a row.
    EXPECT_EQ(numbers->next(), nextSequenceNumber(nextSequenceNumber(7)));
    numbers->setSeed(0);
    EXPECT_EQ(numbers->next(), 0);
    Statics::reset(Lifetime::Run);
}
