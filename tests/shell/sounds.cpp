#include "assets/VertionVo.h"
#include "device/hand/hand_device.h"
#include "device/hearing.h"
#include "object/console.h"
#include "object/statics.h"
#include "shell/MyLocalStorage.h"
#include "shell/MySoundManagerOne.h"
#include "warnings.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <unistd.h>

namespace {

// Each sound has a level of its own, so that the sum tells what plays.
class Sounds : public testing::Test {
protected:
    Sounds()
    {
        device.files().write(package + "/Sound/bg.mp3", wave(16384));
        device.files().write(package + "/Sound/buy.mp3", wave(8192));
        device.files().write(package + "/Sound/ui/buy.mp3", wave(4096));
        device.files().write(package + "/Sound/broken.mp3", "no sound");
        Console::onLine = [this](std::string_view line) { console.append(line) += '\n'; };
    }
    ~Sounds() override
    {
        Statics::reset(Lifetime::Run);
        std::filesystem::remove_all(package);
    }

    void load(std::initializer_list<Value> names)
    {
        const Ref<List> entries = list();
        for (const Value& name : names)
            entries->add(list({ name }));
        sounds->addSounds(entries);
        device.step(static_cast<int>(names.size()));
    }
    double level()
    {
        device.step();
        hear(device); // The mixer moves smoothly to new volumes.
        return hear(device).first;
    }

    std::string package = std::filesystem::temp_directory_path() / ("sounds-" + std::to_string(::getpid()));
    HandDevice device{ { .package = package } };
    Ref<SoundManagerMy> sounds = SoundManagerMy::getInstance();
    std::string console;
};

} // namespace

TEST_F(Sounds, KeepThePlayersVolumeOverAStart)
{
    MyLocalStorage::setF("声音信息", record({ { "声音信息_音量", 0 } }));
    sounds->destroyF();
    sounds = SoundManagerMy::getInstance();
    EXPECT_EQ(SoundManagerMy::soundVal, 0);
    load({ "bg" });
    sounds->playMusic("bg");
    EXPECT_EQ(level(), 0);
}

TEST_F(Sounds, LoadOneListAfterAnother)
{
    expectWarning("sound ");
    std::string done;
    sounds->addSounds(list({ list({ "missing" }), nullptr, list({ "buy", "" }), list({ "../bg" }) }), [&] {
        done += "first ";
        sounds->addSounds(list({ list({ "missing" }) }), [&] { done += "third "; });
        throw Error("broken");
    });
    sounds->addSounds(list({ list({ "buy", "ui", "mp3" }), list({ "broken" }) }), [&] { done += "second "; });
    device.onError = [&](const std::exception& error) { done += error.what(); };
    EXPECT_EQ(done, "");
    device.step(10);
    EXPECT_EQ(done, "first brokensecond third ");
    EXPECT_TRUE(sounds->haveSound("ui/buy"));
    EXPECT_TRUE(sounds->haveSound("missing"));
    EXPECT_EQ(std::ranges::count(console, '\n'), 3);

    sounds->playSound("buy");
    sounds->playSound("ui/buy");
    EXPECT_EQ(level(), 0.25 + 0.125);
}

TEST_F(Sounds, ComeFromTheServerWhereItReplacedThem)
{
    expectWarning("更新的资源无法读取：bg");
    const Ref<VertionVo> versions = VertionVo::getInstance();
    versions->changeMP3资源("buy", make<Bytes>(wave(1638)));
    versions->changeVertion("buy", 1);
    versions->changeVertion("bg", 1); // The file is lost: the packaged sound serves.
    load({ "buy", "bg" });
    sounds->playSound("buy");
    EXPECT_EQ(level(), 0.05);
    sounds->playSound("bg");
    EXPECT_EQ(level(), 0.55);
}

TEST_F(Sounds, PlayMusicAsLongAsItIsAskedFor)
{
    load({ "bg", "buy" });
    int ends = 0;
    const Function onEnd = [&] { ++ends; };
    sounds->playMusic("missing", -1, onEnd);
    EXPECT_EQ(ends, 1);

    const struct {
        Function stopF;
        int loop;
        int seconds;
        double then; // The level after them.
    } cases[] = { { onEnd, 5, 1, 0 }, { nullptr, 0, 1, 0 }, { nullptr, 2, 3, 0 },
        { nullptr, SoundManagerMy::endless, 5, 0.5 } };
    for (const auto& [stopF, loop, seconds, then] : cases) {
        sounds->playMusic("bg", -1, stopF, 0, loop);
        EXPECT_EQ(hear(device, 1000 * seconds - 50).first, 0.5) << loop;
        EXPECT_EQ(hear(device, 100).first, then) << loop;
        device.step(30);
    }
    EXPECT_EQ(ends, 2);

    sounds->playMusic("bg"); // The music starts anew.
    EXPECT_EQ(level(), 0.5);
    sounds->playMusic("buy", 0.5, nullptr, 0, SoundManagerMy::endless, 11 * Device::frameLength);
    EXPECT_LT(level(), 0.52);
    device.step(10);
    EXPECT_EQ(level(), 0.5 + 0.125);
    sounds->stopMusic("bg", 1000);
    device.step(14);
    EXPECT_NEAR(level(), 0.25 + 0.125, 0.01);
    device.step(15);
    EXPECT_EQ(level(), 0.125);
    sounds->removeSound("buy");
    EXPECT_EQ(level(), 0);
    EXPECT_FALSE(sounds->haveSound("buy"));
}

TEST_F(Sounds, FollowThePlayersVolume)
{
    load({ "bg", "buy" });
    sounds->playSound("effects/buy"); // The sound is found by its last part.
    sounds->playSound("buy");
    sounds->playSound("effects/missing");
    EXPECT_EQ(level(), 0.5) << "effects overlap";
    sounds->mute(true);
    EXPECT_EQ(level(), 0);
    sounds->mute(false);
    EXPECT_EQ(level(), 0.5);
    sounds->stopAll();

    SoundManagerMy::soundVal = 0;
    sounds->playSound("buy");
    sounds->playMusic("bg");
    SoundManagerMy::soundVal = 1;
    EXPECT_EQ(level(), 0);
    sounds->setVol(1, "bg");
    sounds->setVol(0.5);
    EXPECT_EQ(level(), 0.25);
}

TEST_F(Sounds, EndWithTheirOwner)
{
    load({ "bg", "buy", "ui/buy" });
    const Ref<MySoundManagerOne> owner = make<MySoundManagerOne>();
    owner->playBackMusic("buy");
    owner->playBackMusic("bg");
    EXPECT_EQ(level(), 0.5);
    owner->playMusic("buy");
    owner->playMusic("ui/buy");
    owner->playMusic("buy", 0.5); // The second call is ignored.
    EXPECT_EQ(level(), 0.5 + 0.25 + 0.125);
    owner->setVol("buy", 0.2);
    EXPECT_EQ(level(), 0.5 + 0.05 + 0.125);
    owner->stopAll();
    EXPECT_EQ(owner->Arr_Mic->length(), 0);
    EXPECT_EQ(level(), 0.5);
    owner->playMusic("buy");
    owner->destroyF();
    owner->playSound("buy");
    EXPECT_EQ(level(), 0);
}
