/*
 * Checks how the two display lists share one device: the GpuDisplay with its own stage and clock,
 * and the classic list of the current Screen. Input is queued on a device that moves only when
 * stepped, so each test decides when a frame happens. Listeners and the error handler append to
 * one string, and the helpers step the device, then return that string and empty it. The tests
 * cover the order in which touches arrive, time, stopping, errors thrown by callbacks, and a reset
 * of the global state.
 */
#include "device/hand/hand_device.h"
#include "display/quad.h"
#include "display/stage.h"
#include "display/tween.h"
#include "object/statics.h"

#include <gtest/gtest.h>

namespace {

// Both lists with an object of 100 x 100 in their corner. What is heard is written down.
class Screens : public testing::Test {
protected:
    Screens()
    {
        // An error thrown inside a callback ends up here as its text and "! ", so a test can see
        // both the error and what still ran after it.
        device.onError = [this](const std::exception& error) { heard += std::string(error.what()) + "! "; };
        display->start();
        display->stage->addChild(below);
        below->addEventListener(TouchEvent::TOUCH, [this](const Ref<TouchEvent>& event) {
            // One event carries every finger that is known, not just the one that changed, hence
            // texts such as "stationary0 began1 ".
            for (const Value& touch : *event->touches)
                heard += touch["phase"].text() + std::to_string(touch["id"].integer()) + " ";
        });
    }
    ~Screens() override { Statics::reset(Lifetime::Run); }

    std::string touch(Touch::Phase phase, int finger = 0)
    {
        // The point (10, 10) lies in both the object of 100 and the one of 50 that a test puts
        // above it.
        device.input(Touch{ .finger = finger, .phase = phase, .x = 10, .y = 10 });
        return step();
    }
    std::string step()
    {
        device.step();
        // Emptied on return, so an expectation sees only what its own step brought.
        return std::exchange(heard, "");
    }

    HandDevice device;
    std::string heard;
    const Ref<GpuDisplay> display = make<GpuDisplay>(nullptr, Rectangle{ 0, 0, 1136, 640 }, 1136, 640);
    const Ref<Quad> below = make<Quad>(100, 100);
};

} // namespace

TEST_F(Screens, BringTouchesToBothLists)
{
    using enum Touch::Phase;
    EXPECT_EQ(touch(Began), "began0 ");
    EXPECT_EQ(touch(Began, 1), "stationary0 began1 ");
    EXPECT_EQ(touch(Ended), "ended0 stationary1 ");
    display->takesManyFingers = false;
    EXPECT_EQ(touch(Began), "") << "another finger is down";
    display->takesManyFingers = true;

    display->stop();
    EXPECT_EQ(touch(Ended, 1), "");
    display->start();
    // Finger 0 is missing here: its touch was refused while finger 1 was down, so it never began.
    EXPECT_EQ(step(), "ended1 ") << "the other finger went up while nobody listened";
    EXPECT_EQ(touch(Began), "began0 ");
    EXPECT_EQ(touch(Ended), "ended0 ");

    const Ref<Quad> above = make<Quad>(50, 50);
    Screen::current().classic->addChild(above);
    const Function fail = [] { throw Error("broken"); };
    above->addEventListener(MouseEvent::MOUSE_UP, fail);
    touch(Began);
    // The classic list is asked first, so the error comes before the touch, which still reaches
    // the other list.
    EXPECT_EQ(touch(Ended), "broken! ended0 ") << "an error leaves no finger down";
    above->addEventListener(MouseEvent::MOUSE_DOWN, [](const Ref<Event>& event) { event->stopPropagation(); });
    EXPECT_EQ(touch(Began), "") << "it was stopped";
}

TEST_F(Screens, MoveByTheFramesWhateverTheDate)
{
    const Ref<Tween> tween = make<Tween>(below, 1);
    tween->animate("x", 30);
    display->clock->add(tween);
    // Ten steps move it by 10 of 30, a third of its one second, so a step counts as a thirtieth of
    // a second. The two rounds of five below add the other 10, though the clock jumps an hour
    // ahead and then two back.
    device.step(10);
    EXPECT_NEAR(below->x(), 10, 0.001);
    for (const double hours : { 1, -2 }) {
        device.turnClock(hours * 3600'000);
        device.step(5);
    }
    EXPECT_NEAR(below->x(), 20, 0.001);
}

TEST_F(Screens, StandStillFromTheirStopOn)
{
    display->stage->addEventListener(Event::ENTER_FRAME, [&] { heard += "frame "; });
    // 0.05 seconds are over in the second step (2/30). The clock runs before the frame event, so
    // that step sends none and only the first is heard.
    display->clock->delayCall([&] { display->stop(); }, 0.05, {});
    device.step(5);
    EXPECT_EQ(heard, "frame ");
}

TEST_F(Screens, GoOnAfterErrors)
{
    const Ref<Quad> owner = make<Quad>();
    const Ref<DisplayObject> nobody;
    int frames = 0;
    display->stage->addEventListener(Event::ENTER_FRAME, [&] {
        ++frames;
        // Using the empty Ref throws an error that mentions null, in each frame anew.
        nobody->x();
    });
    display->clock->repeatCall([] { throw Error("late"); }, 0.05, 1, {});
    display->clock->delayCall(whileAlive(owner.get(), [&] { heard += "called "; }), 0.05, {});
    owner->retire();
    EXPECT_NE(step().find("null"), std::string::npos);
    // Steps the device directly, so that heard keeps what both steps add. The two calls fall due
    // at 0.05, after the first step.
    device.step(2);
    EXPECT_NE(heard.find("late! "), std::string::npos);
    EXPECT_EQ(heard.find("called"), std::string::npos) << "it has retired";
    device.step();
    EXPECT_GE(frames, 3);
}

TEST_F(Screens, BeginAnewAfterTheirStateWasReset)
{
    // The fixture still holds its display, but it is no longer the current one and hears nothing.
    // The destructor resets once more, so a second reset has to be harmless.
    Statics::reset(Lifetime::Run);
    EXPECT_EQ(touch(Touch::Phase::Began), "");
    EXPECT_FALSE(Screen::current().gpu);
}
