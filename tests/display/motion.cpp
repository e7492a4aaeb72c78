/*
 * Checks how a clock drives delayed calls, repeated calls and tweens that change, fail, nest or
 * retire while it runs. Time passes solely through advanceTime, so the expected values follow from
 * the steps given. A tween has to be added to a clock, which hands it the time and lets go of it
 * once it has ended.
 */
#include "display/container.h"
#include "display/quad.h"
#include "display/tween.h"

#include <gtest/gtest.h>

TEST(AnimationClock, AdvancesInOrderWhileItChanges)
{
    const Ref<AnimationClock> clock = make<AnimationClock>();
    std::string heard;
    int second = 0;
    clock->delayCall(
        [&] {
            heard += "a";
            // Read when the call fires, so second already holds the number assigned below.
            clock->removeByID(second);
            clock->delayCall([&] { heard += "c"; }, 0.5, {});
        },
        1, {});
    second = clock->delayCall([&] { heard += "b"; }, 1, {});
    clock->repeatCall([&](const Text& text) { heard += text.view(); }, 0.4, 3, { "r" });
    // The steps end at 0.5, 1, 1.5 and 2. The first gives r (due at 0.4), the second a and then r
    // (0.8), in the order of adding, the third r (1.2) and then c, whose time starts after the
    // pass that added it.
    for (int step = 0; step < 4; ++step)
        clock->advanceTime(0.5);
    EXPECT_EQ(heard, "rarrc");
}

TEST(AnimationClock, GoesOnAfterAnError)
{
    const Ref<AnimationClock> clock = make<AnimationClock>();
    clock->delayCall([] { throw Error("broken"); }, 0, {});
    int calls = 0;
    clock->repeatCall([&] { ++calls; }, 1, 0, {});
    EXPECT_THROW(clock->advanceTime(1), Error);
    // The error ended the first pass before the repeated call had its turn, so its single call
    // comes from this second.
    clock->advanceTime(1);
    EXPECT_EQ(calls, 1);
}

TEST(AnimationClock, SurvivesAPassWithinAPass)
{
    const Ref<AnimationClock> clock = make<AnimationClock>();
    int calls = 0;
    clock->delayCall([&] { clock->advanceTime(1); }, 1, {});
    for (int count = 0; count < 3; ++count)
        clock->delayCall([&] { ++calls; }, 1, {});
    // The inner and the outer pass both meet these calls, yet each may run just once.
    clock->advanceTime(1);
    EXPECT_EQ(calls, 3);
}

TEST(AnimationClock, LetsGoOfWhoHasRetired)
{
    const Ref<AnimationClock> clock = make<AnimationClock>();
    const Ref<Sprite> sprite = make<Sprite>();
    const Ref<Tween> tween = make<Tween>(sprite, 1);
    tween->animate("x", 10);
    clock->add(tween);
    tween->retire();
    clock->advanceTime(0.5);
    clock->add(tween);
    EXPECT_EQ(sprite->x(), 0);
    EXPECT_FALSE(clock->contains(tween));
}

TEST(Tween, MovesThroughTheAccessors)
{
    const Ref<AnimationClock> clock = make<AnimationClock>();
    const Ref<Quad> quad = make<Quad>(10, 10);
    const Ref<Tween> tween = make<Tween>(quad, 1, "easeOut");
    bool isDone = false;
    tween->moveTo(100, 50);
    tween->animate("width", 20);
    tween->delay = 0.5;
    tween->onComplete = [&] { isDone = true; };
    clock->add(tween);
    clock->add(tween);
    clock->advanceTime(0.25);
    EXPECT_EQ(quad->x(), 0);
    // Half a second after the delay, easeOut gives 1 - 0.5³ = 0.875. Had the second add counted,
    // the tween would have ended by now.
    clock->advanceTime(0.75);
    EXPECT_DOUBLE_EQ(quad->x(), 87.5);
    clock->advanceTime(0.6);
    EXPECT_EQ(quad->x(), 100) << "ends exactly";
    EXPECT_EQ(quad->width(), 20);
    EXPECT_TRUE(isDone);
    EXPECT_FALSE(clock->contains(tween));
}

TEST(Tween, KnowsItsCurves)
{
    for (const char* name :
        { "linear", "easeIn", "easeOutBack", "easeInOutElastic", "easeOutInBounce", "easeOutSine" }) {
        EXPECT_NEAR(transitionNamed(name)(0), 0, 1e-3) << name;
        EXPECT_NEAR(transitionNamed(name)(1), 1, 1e-3) << name;
    }
    EXPECT_GT(transitionNamed("easeOutBack")(0.7), 1) << "overshoots";
    EXPECT_NEAR(transitionNamed("easeInOut")(0.5), 0.5, 1e-9);
}
