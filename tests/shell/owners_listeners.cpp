#include "shell/running_loop.h"

#include "shell/LogLine.h"
#include "shell/MyEventManagerOne.h"

namespace {

class OwnersListeners : public RunningLoop {
protected:
    ~OwnersListeners() override { owner->destroyF(); }

    std::string heardOf(const Text& event, const Value& value = {})
    {
        heard.clear();
        owner->dispatchF(event, value);
        return heard;
    }

    Ref<MyEventManagerOne> owner = make<MyEventManagerOne>();
};

} // namespace

TEST_F(OwnersListeners, GetWhatIsThere)
{
    const Function any
        = [this](Arguments given) { heard += std::to_string(given.size()) + ": " + Text(LogLine(given)).string(); };
    const Function one = [&](Value value) { any(value); };
    const struct {
        Function listener;
        Value stored, dispatched;
        const char* expected;
    } cases[] = {
        { any, 1, 2, "2: 1  2" },
        { one, 1, 2, "1: 1" },
        { one, {}, 2, "1: 2" },
        { one, false, {}, "1: false" },
        { one, {}, {}, "1: null" },
        { any, {}, {}, "0: " },
    };
    for (const auto& [listener, stored, dispatched, expected] : cases) {
        owner->addListenerF("event", listener, stored);
        EXPECT_EQ(heardOf("event", dispatched), expected);
        owner->removeListenerF("event", listener);
    }
    EXPECT_FALSE(owner->haveListener("event"));
}

TEST_F(OwnersListeners, AreCalledAsOftenAsTheyWereAdded)
{
    owner->addListenerF("title", a, {}, true);
    owner->addListenerF("title", b);
    owner->addListenerF("title", a);
    EXPECT_EQ(heardOf("title"), "aba");
    EXPECT_EQ(heardOf("title"), "ba");
    owner->addListenerF("title", a);
    owner->removeListenerF("title", a);
    EXPECT_EQ(heardOf("title"), "b");

    const Ref<MyEventManagerOne> other = make<MyEventManagerOne>();
    EXPECT_TRUE(other->haveListener("title"));
    other->destroyF();
}

TEST_F(OwnersListeners, ChangeAfterTheirPass)
{
    const Function change = [&] {
        heard += "-";
        owner->removeListenerF("title", change);
        owner->removeListenerF("title", a);
        owner->addListenerF("title", b);
        owner->addListenerF("town", b);
    };
    owner->addListenerF("title", change);
    owner->addListenerF("title", a);
    EXPECT_EQ(heardOf("title"), "-a");
    EXPECT_EQ(heardOf("title"), "b");
    EXPECT_EQ(heardOf("town"), "b");
}

TEST_F(OwnersListeners, EndWithTheirOwner)
{
    owner->addListenerF("title", a);
    owner->addListenerF("title", [&] { owner->destroyF(); });
    owner->addListenerF("title", b);
    EXPECT_EQ(heardOf("title"), "a");
    EXPECT_FALSE(owner->haveListener("title"));
    EXPECT_EQ(heardOf("title"), "");

    const Ref<MyEventManagerOne> second = make<MyEventManagerOne>();
    loop->destroyF();
    second->addListenerF("title", a);
    second->dispatchF("title");
    EXPECT_FALSE(second->haveListener("title"));
    EXPECT_THROW(make<MyEventManagerOne>(), Error);
}

TEST_F(OwnersListeners, GoOnAfterAnError)
{
    owner->addListenerF(
        "title", [] { throw Error("broken"); }, {}, true);
    EXPECT_THROW(owner->dispatchF("title"), Error);
    owner->addListenerF("town", a);
    EXPECT_EQ(heardOf("town"), "a");
}
