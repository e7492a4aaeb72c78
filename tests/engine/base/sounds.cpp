#include "device/hearing.h"

#include "assets/loaded_assets.h"
#include "engine/base/PlaySound.h"

namespace {

// Each sound lasts a second.
struct EngineSounds : LoadedAssets {
    static Ref<Bytes> sound() { return make<Bytes>(wave()); }
    static std::string levels(std::initializer_list<Ref<QSoundChannel>> channels)
    {
        std::string all;
        for (const Ref<QSoundChannel>& channel : channels)
            all += std::to_string(static_cast<int>(std::round(channel->volume() * 100))) + " ";
        return all;
    }
};

} // namespace

TEST_F(EngineSounds, ASoundBeginsOnceInFiftyMilliseconds)
{
    const Ref<Bytes> steps = sound(), music = sound();
    EXPECT_TRUE(PlaySound::play(steps));
    EXPECT_TRUE(steps->data.empty()) << "it was read";
    EXPECT_FALSE(PlaySound::play(steps));
    device.step(2);
    EXPECT_TRUE(PlaySound::play(steps));

    const Ref<QSoundChannel> looped = PlaySound::play(music, 0, 1);
    EXPECT_EQ(PlaySound::play(music, 0, 1), looped);
    device.step(32);
    const Ref<QSoundChannel> again = PlaySound::play(music, 0, 1);
    EXPECT_NE(again, looped) << "it began again";
    EXPECT_LT(again->position(), 200);
    EXPECT_NEAR(PlaySound::stop(music), again->position(), 1);
    EXPECT_EQ(PlaySound::stop(music), 0);
    EXPECT_FALSE(PlaySound::play(nullptr));
}

TEST_F(EngineSounds, FadesEndAtTheFullVolumeAndInSilence)
{
    std::string ended;
    const Ref<QSound> whole = make<QSound>(device.mixer().load(wave()));
    const Ref<QSoundChannel> channel = PlaySound::playSound(
        whole, 0, 0, 0.8, nullptr, PlaySound::none, 600, 150, 200,
        [&](const Value& name) { ended = name.toText().string(); }, list({ "over" }));
    EXPECT_EQ(levels({ channel }), "0 ");
    device.step(4);
    EXPECT_NEAR(channel->volume(), 0.8 * 2 / 3, 0.15);
    device.step(4);
    EXPECT_EQ(levels({ channel }), "80 ") << "a fade shorter than the timer's steps does not stay half way";
    device.step(8);
    EXPECT_LT(channel->volume(), 0.6);
    EXPECT_EQ(ended, "");
    device.step(5);
    EXPECT_EQ(ended, "over");
}

TEST_F(EngineSounds, MusicThatIsLeavingCanComeBack)
{
    const Ref<Bytes> calm = sound(), wild = sound();
    const auto play = [&](const Ref<Bytes>& music) {
        const Ref<QSoundChannel> channel = PlaySound::play(music, 0, 3, 1, "bg");
        device.step(9);
        return channel;
    };
    const Ref<QSoundChannel> first = play(calm), second = play(wild), third = play(calm);
    EXPECT_NE(first, third);
    device.step(25);
    EXPECT_EQ(levels({ third }), "100 ");
    EXPECT_NEAR(hear(device).first, 0.5, 0.01) << "nothing else is heard";
}

TEST_F(EngineSounds, ThatBeganDuringAPauseAreHeardOnce)
{
    PlaySound::pauseAll();
    PlaySound::play(sound());
    device.step(3);
    PlaySound::startAll();
    EXPECT_EQ(hear(device).first, 0.5);
}

TEST_F(EngineSounds, GroupsGiveWayPauseAndChangeTogether)
{
    const Ref<Bytes> calm = sound(), wild = sound();
    const Ref<QSoundChannel> first = PlaySound::play(calm, 0, 3, 1, "bg");
    device.step(2);
    const Ref<QSoundChannel> second = PlaySound::play(wild, 0, 3, 1, "bg");
    EXPECT_EQ(PlaySound::play(wild, 0, 3, 1, "bg"), second);
    device.step(15);
    EXPECT_LT(first->volume(), 0.7) << "it fades out";
    EXPECT_EQ(levels({ second }), "100 ");

    PlaySound::modifyVolumeScaleByGroup("bg", 0.5);
    device.step(4);
    EXPECT_EQ(levels({ second }), "50 ");
    PlaySound::pauseAll();
    const double position = second->position();
    device.step(60);
    EXPECT_EQ(second->position(), position);
    PlaySound::startAll();
    device.step(6);
    EXPECT_NEAR(second->position(), position + 200, 40);
    PlaySound::stopAll();
    EXPECT_EQ(PlaySound::stop(wild), 0);
}
