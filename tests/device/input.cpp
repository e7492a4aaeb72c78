#include "device/hand/hand_device.h"

#include <gtest/gtest.h>

TEST(Input, ArrivesInOrderWithOneMoveOfEachFingerAFrame)
{
    using enum Touch::Phase;
    HandDevice device;
    std::string seen;
    device.onTouch = [&](const Touch& touch) {
        seen += "bmeh"[static_cast<int>(touch.phase)] + std::to_string(touch.finger) + ":"
            + std::to_string(static_cast<int>(touch.x)) + " ";
    };
    device.onKey = [&](const KeyPress& key) { seen += "k" + std::to_string(key.code) + " "; };
    device.input(Touch{ .finger = 0, .phase = Began, .x = 1 });
    device.input(Touch{ .finger = 0, .phase = Moved, .x = 2 });
    device.input(Touch{ .finger = 1, .phase = Began, .x = 3 });
    device.input(KeyPress{ .code = 37 });
    device.input(Touch{ .finger = 1, .phase = Moved, .x = 4 });
    device.input(Touch{ .finger = 0, .phase = Moved, .x = 5 });
    device.input(Touch{ .finger = 0, .phase = Ended, .x = 6 });
    device.input(Touch{ .finger = 0, .phase = Began, .x = 7 });
    device.input(Touch{ .finger = 0, .phase = Moved, .x = 8 });
    EXPECT_EQ(seen, "");
    device.step();
    EXPECT_EQ(seen, "b0:1 m0:5 b1:3 k37 m1:4 e0:6 b0:7 m0:8 ");
    seen.clear();
    device.step();
    EXPECT_EQ(seen, "");
}

TEST(Input, BringsTextsOnlyToAField)
{
    HandDevice device;
    std::string typed;
    device.onText = [&](const TypedText& text) { typed += text.text; };
    device.input(TypedText{ "a" });
    device.step();
    device.startText(0, 0, 100, 20);
    device.input(TypedText{ "金" });
    device.step();
    device.stopText();
    device.input(TypedText{ "b" });
    device.step();
    EXPECT_EQ(typed, "金");
}
