// The launcher with the real main module, in a process that has nothing of the game in itself.

#include "device/crypto.h"
#include "device/hand/hand_device.h"
#include "display/stage.h"
#include "launcher/MainAND.h"
#include "launcher/MainModule.h"
#include "launcher/VertionMain.h"
#include "object/serial.h"
#include "object/statics.h"
#include "server/game_server.h"

#include <gtest/gtest.h>

namespace {

struct Launcher : testing::Test {
    Launcher()
    {
        server.log = [](std::string_view) {};
        server.now = [this] { return device.now(); };
        device.pollPeer = [this] { return server.poll(); };
        MainAND::publisherKey = Crypto::toBase64(server.publicKey());
        launcher = make<MainAND>(
            MAIN_MODULE, "127.0.0.1:" + std::to_string(server.port()) + ":" + std::to_string(server.httpPort()));
        Screen::current().classic->addChild(launcher);
    }
    ~Launcher() override
    {
        launcher->destroyF();
        launcher = nullptr;
        Statics::reset(Lifetime::Run);
        device.pollPeer = nullptr;
    }

    double version() const
    {
        Class* const config = Class::named("Config");
        return config ? Value(config)["VerMain"].number() : 0;
    }
    template <class Condition>
    bool waitFor(const Condition& condition, int frames)
    {
        while (!condition() && frames-- > 0)
            device.step();
        return condition();
    }

    static Ref<DisplayObject> find(const Ref<Container>& parent, const char* name)
    {
        Ref<DisplayObject> found = parent ? parent->getChildByName(name) : nullptr;
        for (int index = 0; parent && !found && index < parent->numChildren(); ++index)
            found = find(dynamic_cast<Container*>(parent->getChildAt(index).get()), name);
        return found;
    }
    void tap(const char* name)
    {
        Ref<DisplayObject> button;
        const auto isShown
            = [&] { return button = find(Screen::current().gpu ? Screen::current().gpu->stage : nullptr, name); };
        ASSERT_TRUE(waitFor([&] { return static_cast<bool>(isShown()); }, 1500)) << name;
        device.step(30); // The window has opened.
        const Rectangle box = button->getBounds(nullptr);
        const Point middle
            = Screen::current().gpu->stage->toScreen() * Point{ box.x + box.width / 2, box.y + box.height / 2 };
        for (const Touch::Phase phase : { Touch::Phase::Began, Touch::Phase::Ended }) {
            device.input(Touch{ 0, phase, middle.x, middle.y });
            device.step();
        }
    }

    HandDevice device;
    GameServer server{ { .folder = device.files().storage() + "/server" } };
    Ref<MainAND> launcher;
};

} // namespace

TEST_F(Launcher, GivesUpAModuleThatEndsTheProgramEachTime)
{
    ASSERT_TRUE(waitFor([&] { return version() == MainAND::baseSwfVer; }, 10));
    device.step(100); // The logo has ended.
    const std::string module = device.files().read(SECOND_MODULE).value(), storage = device.files().storage();
    for (const auto& [attempts, expected, left] :
        { std::tuple("5.2 3", MainAND::baseSwfVer, "5.2 3"), { "5.2 2", 5.2, "5.2 3" } }) {
        MainModule::write("Main", module, server.sign(module));
        device.files().write(storage + "/VerControl.data", serialize(record({ { "Main", 5.2 } })));
        device.files().write(storage + "/Main.attempt", attempts);
        const Ref<DisplayObject> former = launcher->loader;
        launcher->on重启();
        ASSERT_TRUE(waitFor([&] { return launcher->loader && launcher->loader != former; }, 10));
        device.step(100);
        EXPECT_EQ(version(), expected) << attempts;
        EXPECT_EQ(device.files().read(storage + "/Main.attempt"), left);
    }
    launcher->on重启(); // The run has ended in good order, and so it is no failure.
    device.step(3);
    EXPECT_EQ(device.files().read(storage + "/Main.attempt"), "5.2 1");
    device.step(301);
    EXPECT_FALSE(device.files().exists(storage + "/Main.attempt"));
}

TEST_F(Launcher, AnUpdateTakesThePlaceOfThePackagedModule)
{
    ASSERT_TRUE(waitFor([&] { return version() == MainAND::baseSwfVer; }, 10)) << "the packaged one runs";
    const Ref<PlatForm_ALI_Weixin> phone = launcher->PF;
    EXPECT_EQ(Value(Class::named("Config"))["PF"], Value(phone));
    EXPECT_FALSE(launcher->mcLogo);

    // The running game takes it from its server, and starts anew.
    server.tell("offer {\"Main\":{\"类型\":\"AS_Swf\",\"版本\":5.2,\"文件\":\"" SECOND_MODULE "\"}}");
    tap("btn_更新");
    ASSERT_TRUE(waitFor([&] { return version() == 5.2; }, 1500));
    EXPECT_EQ(Class::named("PlayerMain"), nullptr) << "of the old module nobody hears any more";
    EXPECT_EQ(Value(Class::named("Config"))["PF"], Value(phone));
    device.step(30);

    // A module that is no library gives way to the packaged one, and is asked for again.
    const std::string broken = "no library";
    MainModule::write("Main", broken, server.sign(broken));
    device.files().write(device.files().storage() + "/VerControl.data", serialize(record({ { "Main", 5.3 } })));
    Value(Class::named("Config"))["FunReloadSwf"].function()();
    ASSERT_TRUE(waitFor([&] { return version() == MainAND::baseSwfVer; }, 10));
    EXPECT_EQ(make<VertionMain>()->main(), 0);
    device.step(100);
    EXPECT_TRUE(Value(Class::named("MainManager"))["_instence"].isObject()) << "the game runs a second time";
}
