#include "assets/loaded_assets.h"
#include "engine/base/GetCurrFPS.h"
#include "engine/base/QSetTimeout.h"

namespace {

struct EngineClock : LoadedAssets {
    Function hearing(const char* name)
    {
        return [this, name] { heard += name; };
    }

    Ref<QSetTimeout> clock = QSetTimeout::getInstance();
    std::string heard;
};

} // namespace

TEST_F(EngineClock, CallsLateAndAgainInItsOwnTime)
{
    clock->timeScale(2);
    EXPECT_EQ(clock->setTimeout(hearing("late "), 1000, {}), 2) << "numbers are shared, and 1 is never given";
    const int ticking = clock->setInterval(hearing("tick "), 400, {});
    const int cleared = clock->setTimeout(hearing("never "), 100, {});
    clock->clearTimeout(cleared);
    clock->clearTimeout(-1);
    EXPECT_EQ(clock->setTimeout(nullptr, 0, {}), 0);
    device.step(14);
    EXPECT_EQ(heard, "tick tick ");
    clock->stop();
    device.step(30);
    EXPECT_EQ(heard, "tick tick ") << "it stands still";
    clock->play();
    device.step(2);
    EXPECT_EQ(heard, "tick tick late ");
    clock->clearInterval(ticking);
    device.step(30);
    EXPECT_EQ(heard, "tick tick late ");
}

TEST_F(EngineClock, GoesOnAfterAnErrorAndWithANewDisplay)
{
    expectWarning("no luck");
    int calls = 0;
    clock->setInterval(
        [&] {
            if (++calls < 3)
                throw Error("no luck");
        },
        1000, {});
    device.step(33);
    EXPECT_EQ(calls, 3) << "it is called in each frame until it succeeds";

    const double now = clock->getNow();
    Statics::reset(Lifetime::Restart);
    EXPECT_NE(QSetTimeout::getInstance(), clock);
    Config::NowGpu->stop();
    Config::NowGpu = make<GpuDisplay>(nullptr, Rectangle{ 0, 0, 1136, 640 }, 1136, 640);
    Config::NowGpu->start();
    QSetTimeout::getInstance()->setTimeout(hearing("new "), 10, {});
    device.step(3);
    EXPECT_EQ(heard, "new ");
    EXPECT_EQ(clock->getNow(), now) << "the old one has ended";
}

TEST_F(EngineClock, MovementsKeepTheirSpeedAtAnyFrameRate)
{
    const Ref<GetCurrFPS> meter = make<GetCurrFPS>();
    const auto scaleAt = [&](double rate) {
        for (int frame = 0; frame < rate / 2 + 1; ++frame)
            meter->advanceTime(1 / rate);
        return meter->fpsScale;
    };
    for (const auto& [rate, scale] : std::initializer_list<std::pair<double, double>>{
             { 58, 1 }, { 52.7, 60 / 52.7 }, { 54.9, 60 / 52.7 }, { 56, 1 }, { 30, 60 / 45.0 } })
        EXPECT_NEAR(scaleAt(rate), scale, 1e-9) << rate;
}
