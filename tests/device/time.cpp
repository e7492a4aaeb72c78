#include "device/hand/hand_device.h"
#include "object/date.h"

#include <gtest/gtest.h>

TEST(Frames, LieOnAGridOfThirtyASecond)
{
    HandDevice device;
    const double start = device.now();
    double lastClip = device.now();
    int clips = 0;
    device.onFrame = [&] {
        if (device.now() - lastClip > 33) { // Clips that show a picture for 33 ms do so.
            lastClip = device.now();
            ++clips;
        }
        EXPECT_EQ(Date::now(), device.now());
    };
    device.step(3000);
    EXPECT_EQ(clips, 3000);
    EXPECT_NEAR(device.runningTime(), 100000, 0.001);
    EXPECT_NEAR(device.now() - start, 100000, 0.001);
}

TEST(Timers, FireInOrderWhenTheyAreDue)
{
    HandDevice device;
    std::string calls;
    Timer again;
    const Timer late = device.after(100, [&] { calls += "c"; });
    const Timer early = device.after(90, [&] {
        calls += "b";
        again = device.after(0, [&] { calls += "d"; });
    });
    Timer stopped = device.after(50, [&] { calls += "x"; });
    const Timer stopping = device.after(40, [&] { stopped.stop(); });
    (void)device.after(50, [&] { calls += "x"; }); // Nobody keeps it.
    device.onFrame = [&] { calls += "-"; };
    device.step(4);
    EXPECT_EQ(calls, "--bc-d-");
    EXPECT_FALSE(late) << "it has fired";
}

TEST(Timers, RepeatAsOftenAsTheyAreDue)
{
    HandDevice device;
    int count = 0;
    Timer timer = device.every(20, [&] {
        if (++count == 200)
            timer.stop();
    });
    device.step(30);
    EXPECT_EQ(count, 50);
    device.activate(false);
    device.turnClock(3600'000); // The date alone changes.
    device.step(30);
    EXPECT_EQ(count, 100) << "timers go on in the background";
    device.step(300);
    EXPECT_EQ(count, 200);
}

TEST(Callbacks, HandTheirErrorsToTheOneHandler)
{
    HandDevice device;
    std::string errors;
    device.onError = [&](const std::exception& error) { errors += error.what(); };
    device.onFrame = [&] { throw Error("frame "); };
    const Timer timer = device.after(0, [] { throw Error("timer "); });
    device.files().readLater("/missing", [](const auto&) { throw Error("file "); });
    device.onWheel = [&](const Wheel&) { throw Error("input "); };
    device.input(Wheel());
    device.workLater([] { throw Error("work "); }, [] { ADD_FAILURE() << "it has no result"; });
    device.step();
    EXPECT_EQ(errors, "input file work timer frame ");
    device.onError = nullptr;
    EXPECT_THROW(device.step(), Error);
}

TEST(Callbacks, MayReplaceThemselves)
{
    HandDevice device;
    std::string calls;
    device.onFrame = [&, text = std::string("a long text that does not fit into the function itself ")] {
        device.onFrame = [&] { calls += "second"; };
        calls += text;
    };
    device.step(2);
    EXPECT_EQ(calls, "a long text that does not fit into the function itself second");
}

TEST(Work, WaitsForTheNextFrameWhenOneIsFull)
{
    HandDevice device({ .isHurried = true });
    std::string done;
    for (const char* name : { "a", "b", "c" })
        device.workLater([] {},
            [&, name] {
                done += name;
                while (name[0] == 'a' && device.hasTime()) { }
            });
    device.step();
    EXPECT_EQ(done, "a");
    device.step();
    EXPECT_EQ(done, "abc");
}
