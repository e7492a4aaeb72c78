#include "shell/LogLine.h"
#include "shell/MyEventManager.h"

#include <gtest/gtest.h>

namespace {

class EventHub : public testing::Test {
protected:
    EventHub()
    {
        hub->addListenF("title", first);
        hub->addListenF("title", second);
    }
    ~EventHub() override { hub->destroyF(); }

    std::string takeHeard() { return std::exchange(heard, ""); }

    Ref<MyEventManager> hub = make<MyEventManager>();
    std::string heard;
    std::function<void()> onFirst = [] {};
    Function first = [this] {
        heard += "first ";
        onFirst();
    };
    Function second = [this] { heard += "second "; };
    Function third = [this] { heard += "third "; };
};

} // namespace

TEST(EventHubArguments, FollowTheNumberOfParameters)
{
    std::string heard;
    const auto hear
        = [&heard](Arguments given) { heard = std::to_string(given.size()) + ": " + Text(LogLine(given)).string(); };
    const Function none = [&] { hear({}); };
    const Function one = [&](Value value) { hear({ value }); };
    const Function two = [&](Value stored, Value value) { hear({ stored, value }); };
    const Function any = [&](Arguments given) { hear(given); };
    const struct {
        Function listener;
        Value stored, dispatched;
        const char* expected;
    } cases[] = {
        { none, {}, {}, "0: " },
        { none, 1, 2, "0: " },
        { one, 1, 2, "1: 1" },
        { one, 0, 2, "1: 0" },
        { one, {}, 2, "1: 2" },
        { one, {}, {}, "1: null" },
        { two, 1, 2, "2: 1  2" },
        { two, {}, 2, "2: undefined  2" },
        { any, 1, 2, "2: 1  2" },
        { any, false, {}, "1: false" },
        { any, nullptr, "", "1: " },
        { any, {}, {}, "0: " },
    };
    for (const auto& [listener, stored, dispatched, expected] : cases) {
        const Ref<MyEventManager> hub = make<MyEventManager>();
        hub->addListenF("event", listener, stored);
        hub->dispatchF("event", dispatched);
        EXPECT_EQ(heard, expected);
    }
}

TEST_F(EventHub, CarriesOutWhatListenersAskForAfterTheirPass)
{
    onFirst = [this] {
        hub->removeListenF("title", second);
        hub->addListenF("title", third);
        hub->dispatchF("town");
        heard += "asked ";
        EXPECT_EQ(hub->haveListener("title"), 2);
    };
    hub->addListenF("town", [this] { heard += "town "; });
    hub->dispatchF("title");
    EXPECT_EQ(takeHeard(), "first asked second town ");
    onFirst = [] {};
    hub->dispatchF("title");
    EXPECT_EQ(takeHeard(), "first third ");
}

TEST_F(EventHub, KeepsOneRecordOfAFunction)
{
    Value given;
    const Function listener = [&](Value value) { given = value; };
    hub->addListenF("hp", listener, 1, true);
    hub->addListenF("hp", listener, 2);
    EXPECT_EQ(hub->haveListener("hp"), 1);
    hub->dispatchF("hp");
    hub->dispatchF("hp");
    EXPECT_EQ(given, 2);
    EXPECT_EQ(hub->haveListener("hp"), 1);

    hub->addListenF("hp", listener, 3, true);
    hub->dispatchF("hp");
    EXPECT_EQ(hub->haveListener("hp"), 0);

    hub->removeListenF("title");
    EXPECT_EQ(hub->haveListener("title"), 0);
}

TEST_F(EventHub, GoesOnAfterAListenerThatThrows)
{
    onFirst = [this] {
        hub->removeListenF("title", first);
        throw Error("broken");
    };
    EXPECT_THROW(hub->dispatchF("title"), Error);
    EXPECT_EQ(takeHeard(), "first ");
    hub->dispatchF("title");
    EXPECT_EQ(takeHeard(), "second ");

    hub->addListenF("title", [](Value, Value, Value) {});
    EXPECT_THROW(hub->dispatchF("title"), Error);
}

TEST_F(EventHub, CanEndWhileItDispatches)
{
    onFirst = [this] { hub->destroyF(); };
    hub->dispatchF("title");
    EXPECT_EQ(takeHeard(), "first ");
}
