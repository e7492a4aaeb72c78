#include "display/quad.h"
#include "display/stage.h"
#include "object/statics.h"
#include "shell/Config.h"
#include "shell/MainManager.h"
#include "shell/MyTweenerManager.h"

#include <gtest/gtest.h>

namespace {

class Tweens : public testing::Test {
protected:
    Tweens()
    {
        Config::playSpeedTrue = 30;
        loop->init(stage);
        loop->MEM->addListenF("Tween结束", [this](const Ref<List>& value) {
            ends += "-";
            EXPECT_TRUE(value->at(0).as<MyTween>());
        });
    }
    ~Tweens() override { Statics::reset(Lifetime::Run); }

    void step() { stage->dispatchEventWith(Event::ENTER_FRAME); }

    // The object's place after each frame, until its tween has ended.
    std::string way(const std::function<double()>& position)
    {
        std::string places;
        for (int frame = 0; frame < 100 && ends.empty(); ++frame) {
            step();
            places += Value(std::round(position() * 100) / 100).toText().string() + " ";
        }
        return places;
    }

    Ref<MyTween> tween()
    {
        return make<MyTween>(
            quad, [this](const Value& end) { ends += end.toText().view(); }, "end");
    }

    const Ref<Stage> stage = make<Stage>();
    const Ref<MainManager> loop = MainManager::getInstence();
    const Ref<Quad> quad = make<Quad>();
    std::string ends;
};

} // namespace

TEST_F(Tweens, FlingAndSpringBack)
{
    struct {
        double start, speed, high;
        bool canOut;
        const char* way;
    } const cases[] = {
        { 0, 15, 200, true, "15 29 42 54 65 75 84 92 99 105 110 114 117 119 120 " },
        { 0, 15, 100, true, "15 29 42 54 65 75 84 92 99 105 109 111 111 108.56 106.11 103.67 101.22 100 " },
        { 0, 15, 100, false, "15 29 42 54 65 75 84 92 99 100 " },
        { 109, 0, 100, true, "107 105 103 101 100 " },
        { -109, 0, 100, true, "-84.78 -60.56 -36.33 -12.11 0 " },
        { 120, -2, 100, true, "118 116.2 114.6 113.2 112 111 110.2 109.6 109.2 109 109 107 105 103 101 100 " },
        { 100, -15, 100, true, "85 71 58 46 35 25 16 8 1 -5 -9 -11 -11 -8.56 -6.11 -3.67 -1.22 0 " },
    };
    for (const auto& [start, speed, high, canOut, expected] : cases) {
        quad->x(start);
        quad->y(7);
        tween()->initXYLine(speed, 3, 0, high, 0, 0, true, false, canOut);
        EXPECT_EQ(way([&] { return quad->x(); }), expected);
        EXPECT_EQ(std::exchange(ends, ""), "-end");
        EXPECT_EQ(quad->y(), 7);
    }
}

TEST_F(Tweens, EndAtOnceWithNothingToDo)
{
    quad->x(100.5);
    tween()->initXYLine(0, 20, 0, 100, 0, 100, true, true);
    EXPECT_EQ(ends, "-end");
    step();
    EXPECT_EQ(quad->y(), 0);
    ends.clear();
    tween()->initXYLine(45, 0, 0, 1000, 0, 0, true, false);
    step();
    EXPECT_EQ(quad->x(), 130.5) << "no faster than 30";
}

TEST_F(Tweens, ChangeProperties)
{
    int steps = 0;
    const Ref<MyTween> moving = tween();
    moving->FunRun = [&] { ++steps; };
    moving->initMCChange(3, 10, 0, 99, 0, 0, 0, 0, -30, -45.9);
    EXPECT_EQ(way([&] { return quad->x(); }), "3 6 9 10 10 ");
    EXPECT_EQ(steps, 5);
    EXPECT_EQ(quad->y(), 0);
    EXPECT_NEAR(quad->rotation(), -M_PI / 4, 1e-9);
    ends.clear();
    tween()->initMCChange(0, 0, 0, 0, 0, 0, 0, 0, -60, -405); // The way goes once round.
    EXPECT_EQ(way([&] { return std::round(quad->rotation() * 180 / M_PI); }), "-105 -165 135 75 15 -45 -45 ");

    ends.clear();
    steps = 0;
    const Ref<MyTween> fading = tween();
    fading->FunRun = [&](const Value& value) { steps += value.integer(); };
    fading->FunVal2 = 2;
    const Ref<List> names = list({ "alpha", "scaleX" });
    fading->init指定参数Change(names, list({ 0, 3 }), list({ -0.25, 0 }));
    EXPECT_EQ(way([&] { return quad->alpha(); }), "0.75 0.5 0.25 0 0 ");
    EXPECT_EQ(steps, 8);
    EXPECT_EQ(quad->scaleX(), 3);
    EXPECT_EQ(names->length(), 0);
}

TEST_F(Tweens, ReplaceCancelAndStop)
{
    const Ref<MyTween> first = tween(), second = tween();
    first->initMCChange(1, 100, 0, 0, 0, 0, 0, 0);
    second->initMCChange(0, 0, 1, 100, 0, 0, 0, 0);
    step();
    EXPECT_EQ(quad->x(), 0);
    EXPECT_EQ(quad->y(), 1);
    loop->MTM->newTween(quad);
    step();
    EXPECT_EQ(quad->y(), 1);
    EXPECT_EQ(ends, "");
    second->stopF(true);
    EXPECT_EQ(ends, "-");
    second->stopF();
    first->stopF();
    EXPECT_EQ(ends, "--end");

    const Ref<MyTween> third = tween();
    third->initMCChange(1, 100, 0, 0, 0, 0, 0, 0);
    third->FunRun = [&] { third->stopF(); };
    step();
    EXPECT_EQ(quad->x(), 1);
    EXPECT_EQ(ends, "--end-end");
    third->FunRun = nullptr;

    tween()->initMCChange(1, 100, 0, 0, 0, 0, 0, 0);
    loop->clearF();
    step();
    EXPECT_EQ(quad->x(), 1);
    tween()->initMCChange(1, 100, 0, 0, 0, 0, 0, 0);
    step();
    EXPECT_EQ(quad->x(), 2);
}

TEST_F(Tweens, OfTheDisplayFollowTheFrames)
{
    const Ref<Tween> moving = make<Tween>(quad, 0.1);
    moving->animate("x", 30);
    const Ref<List> values = list({ 1, 2 });
    make<TmpTween>(moving, Function([&](const Ref<List>& given) { ends += given->join(); }), values);
    make<TmpTween>(nullptr, Function([&] { ends += "?"; }));
    step();
    EXPECT_NEAR(quad->x(), 10, 1e-9);
    loop->pause = true;
    step();
    loop->pause = false;
    step();
    EXPECT_EQ(ends, "");
    step();
    step();
    EXPECT_NEAR(quad->x(), 30, 1e-9);
    EXPECT_EQ(ends, "1,2");
}
