#include "shell/running_loop.h"

#include "shell/Config.h"
#include "shell/MainManagerOne.h"

namespace {

class OwnersLoop : public RunningLoop {
protected:
    OwnersLoop() { Config::playSpeedTrue = 30; }
    ~OwnersLoop() override { owner->destroyF(); }

    Ref<MainManagerOne> owner = make<MainManagerOne>();
};

} // namespace

TEST_F(RunningLoop, CallsEachFunctionOnceAFrame)
{
    loop->addEnterFrameFun(a);
    loop->addEnterFrameFun(b);
    loop->addEnterFrameFun(a);
    EXPECT_EQ(heardIn(2), "abab");
    EXPECT_EQ(loop->Time, 2);

    // What one removes may still be called in the same pass; what it adds again stays.
    const Function once = [&] {
        heard += "-";
        loop->removeEnterFrameFun(a);
        loop->removeEnterFrameFun(b);
        loop->addEnterFrameFun(b);
        loop->addEnterFrameFun(hearing("+"));
        loop->removeEnterFrameFun(once);
    };
    loop->addEnterFrameFun(once);
    EXPECT_EQ(heardIn(1), "ab-");
    EXPECT_EQ(heardIn(1), "b+");
}

TEST_F(RunningLoop, StandsStillWhilePausedAndInTheBackground)
{
    loop->addEnterFrameFun(a);
    loop->add_delayFunction(b, 1);
    loop->pause = true;
    EXPECT_EQ(heardIn(3), "");
    loop->pause = false;
    Config::Active = false;
    EXPECT_EQ(heardIn(3), "");
    EXPECT_EQ(loop->Time, 0);
    Config::Active = true;
    EXPECT_EQ(heardIn(2), "aab");
}

TEST_F(RunningLoop, CallsADelayedFunctionAfterItsFrames)
{
    Value given;
    const Function take = [&](Value value) { given = value; };
    loop->add_delayFunction(take, 0, "now");
    EXPECT_EQ(given, "now");

    loop->add_delayFunction(take, 1, 1);
    loop->add_delayFunction(take, 3.9, 0); // The second call replaces the first.
    device.step(3);
    EXPECT_EQ(given, "now");
    device.step();
    EXPECT_EQ(given, 0);

    loop->add_delayFunction(a, 1);
    loop->add_delayFunction(b, 1);
    loop->add_delayFunction(hearing("c"), -1); // The call waits for years.
    loop->remove_delayFunction(a);
    EXPECT_EQ(heardIn(5), "b");

    loop->add_delayFunction([&] { loop->remove_delayFunction(); }, 1);
    loop->add_delayFunction(a, 1);
    EXPECT_EQ(heardIn(5), "");
}

TEST_F(RunningLoop, EndsThePassThatThrowsAndGoesOn)
{
    std::string error;
    device.onError = [&](const std::exception& caught) {
        error = caught.what();
        loop->clearF();
    };
    loop->MEM->addListenF("title", a);
    loop->addEnterFrameFun([] { throw Error("broken"); });
    loop->addEnterFrameFun(a);
    EXPECT_EQ(heardIn(1), "");
    EXPECT_EQ(error, "broken");
    EXPECT_EQ(heardIn(1), "");
    loop->addEnterFrameFun(b);
    EXPECT_EQ(heardIn(1), "b");
    loop->MEM->dispatchF("title");
    EXPECT_EQ(heard, "ba");
}

TEST_F(RunningLoop, EndsInsideItsOwnPass)
{
    loop->addEnterFrameFun([&] { loop->destroyF(); });
    loop->addEnterFrameFun(a);
    loop->add_delayFunction(b, 1);
    EXPECT_EQ(heardIn(3), "");
    EXPECT_NE(MainManager::getInstence(), loop);
}

TEST_F(RunningLoop, TellsWhereverAFingerLetsGo)
{
    loop->addStageUpFun(a);
    loop->addStageUpFun(b);
    const auto letGo = [&] {
        device.input(Touch{ 0, Touch::Phase::Began, 5, 5 });
        device.input(Touch{ 0, Touch::Phase::Ended, 5, 5 });
        return heardIn(1);
    };
    EXPECT_EQ(letGo(), "ba");
    loop->removeStageUpFun(b);
    loop->removeStageUpFun(a);
    EXPECT_EQ(letGo(), "");
}

TEST_F(OwnersLoop, CallsUntilItIsDestroyed)
{
    owner->addEnterFrameFun(a);
    owner->addEnterFrameFun(a);
    owner->addEnterSecondFun(b);
    EXPECT_EQ(heardIn(30), std::string(30, 'a'));
    EXPECT_EQ(heardIn(1), "ab");
    EXPECT_EQ(heardIn(31), std::string(31, 'a') + "b");
    owner->removeEnterFrameFun(b);
    owner->removeEnterFrameFun(a);
    EXPECT_EQ(heardIn(31), "");

    // The helper has nothing left in this very pass, and gets new work later in it.
    owner->addEnterFrameFun(a);
    owner->removeEnterFrameFun(a);
    const Function later = [&] {
        owner->addEnterFrameFun(b);
        loop->removeEnterFrameFun(later);
    };
    loop->addEnterFrameFun(later);
    EXPECT_EQ(heardIn(3), "bb");

    owner->add_delayFunction(a, 1);
    owner->addEnterFrameFun([&] { owner->destroyF(); });
    owner->addEnterFrameFun(a);
    EXPECT_EQ(heardIn(3), "b");
    owner->addEnterFrameFun(a);
    EXPECT_EQ(heardIn(1), "");
}

TEST_F(OwnersLoop, KeepsEveryDelayOfAFunction)
{
    owner->add_delayFunction(a, 0);
    EXPECT_EQ(heard, "");
    owner->add_delayFunction(a, 2);
    owner->add_delayFunction(b, 1);
    owner->add_delayFunction(b, 2);
    owner->remove_delayFunction(b);
    EXPECT_EQ(heardIn(2), "a");
    EXPECT_EQ(heardIn(3), "ab");

    int rounds = 0;
    const Function again = [&] {
        if (++rounds < 3)
            owner->add_delayFunction(again, 0);
    };
    owner->add_delayFunction(again, 0);
    device.step(2);
    EXPECT_EQ(rounds, 2);
    device.step(2);
    EXPECT_EQ(rounds, 3);
}

TEST(OwnersLoopAlone, NeedsTheFrameLoop) { EXPECT_THROW(make<MainManagerOne>(), Error); }
