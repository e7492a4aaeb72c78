#include "display/quad.h"
#include "display/stage.h"
#include "display/text/text_field.h"
#include "object/statics.h"
#include "shell/MainManager.h"
#include "ui/MyView/BTNControllerGpu.h"
#include "ui/MyView/BTN_Gpu.h"
#include "ui/MyView/MyMouseEventGpu.h"

#include "device/finger.h"

#include <gtest/gtest.h>

namespace {

// A stage with a finger. What is heard is written down.
struct Touches : testing::Test {
    Touches()
    {
        display->construct(nullptr, { 0, 0, 1136, 640 }, 1136, 640);
        display->start();
        MainManager::getInstence()->init(Screen::current().classic);
    }
    ~Touches() override
    {
        display->dispose();
        MainManager::getInstence()->destroyF();
        Statics::reset(Lifetime::Run);
    }

    void touch(Touch::Phase phase, double x, double y, int finger = 0)
    {
        Finger(device).touch(phase, { x, y }, finger);
    }
    std::string play(const std::string& gesture) // Gives what was heard meanwhile.
    {
        heard.clear();
        Finger(device).play(gesture);
        return heard;
    }
    Function note(const std::string& what)
    {
        return [this, what](
                   const Value& value) { heard += what + (value.isAbsent() ? "" : value.toText().string()) + " "; };
    }

    HandDevice device;
    Ref<GpuDisplay> display = Ref<GpuDisplay>::allocate();
    std::string heard;
};

} // namespace

TEST_F(Touches, AButtonMayChangeItsPictureWhileItIsPressed)
{
    const Ref<Sprite> face = make<Sprite>();
    face->addChild(make<Quad>(100, 50));
    display->stage->addChild(face);
    const Ref<BTN_Gpu> button = make<BTN_Gpu>(face);
    const auto repaint = [face] {
        face->removeChildren();
        face->addChild(make<Quad>(100, 50));
    };
    button->initTouch(repaint, nullptr, note("click"), 0);
    EXPECT_EQ(play("p10,10 u"), "click0 ");
}

TEST_F(Touches, HearOfAnEndThatSomebodyElseTook)
{
    const Ref<Quad> face = make<Quad>(100, 50);
    display->stage->addChild(face);
    const Ref<BTN_Gpu> button = make<BTN_Gpu>(face);
    button->initTouch(note("down"), note("up"), note("click"));
    const Ref<Quad> toast = make<Quad>(100, 50);
    toast->addEventListener(MouseEvent::MOUSE_UP, [](const Ref<Event>& event) { event->stopPropagation(); });

    play("p10,10");
    Screen::current().classic->addChild(toast);
    EXPECT_EQ(play("u"), "up ") << "lifted over a toast";
    toast->removeFromParent();

    play("p10,10");
    display->stop();
    play("u");
    display->start();
    EXPECT_EQ(play(". p10,10 u"), "up down click up ") << "lifted in the background";
}

TEST_F(Touches, PressButtons)
{
    const Ref<Quad> quad = make<Quad>(100, 50);
    quad->x(200);
    display->stage->addChild(quad);
    const Ref<BTN_Gpu> button = make<BTN_Gpu>(quad);
    EXPECT_EQ(button->x(), 200);
    EXPECT_EQ(quad->x(), 0);
    button->initTouch(note("down"), note("up"), note("click"), 0);
    EXPECT_EQ(play("p210,10 u"), "down0 click0 up0 ");
    EXPECT_EQ(play("p210,10 m210,90 u"), "down0 up0 ");
    EXPECT_EQ(play("p210,10 m210,90 m210,20 u"), "down0 up0 down0 click0 up0 ");
    button->can滑动 = false;
    EXPECT_EQ(play("p210,10 m220,10 u"), "down0 click0 up0 ");
    EXPECT_EQ(play("p210,10 m221,10 m215,10 u"), "down0 up0 ");
    button->set鼠标手势(true);
    touch(Touch::Phase::Hover, 210, 10);
    EXPECT_TRUE(device.isHandShown);
    touch(Touch::Phase::Hover, 210, 90);
    EXPECT_FALSE(device.isHandShown);
    button->pause(true);
    EXPECT_FALSE(button->checkIn(210, 10));
    EXPECT_EQ(play("p210,10 u"), "");
    button->pause(false);
    button->removeFromParent();
    EXPECT_TRUE(button->isRetired()) << "goes when it leaves the stage";
}

TEST_F(Touches, SlideOverGroups)
{
    const Ref<Sprite> layer = make<Sprite>(), inner = make<Sprite>();
    layer->addChild(make<Quad>(400, 100));
    layer->addChild(inner);
    inner->x(200);
    const Ref<Quad> second = make<Quad>(50, 50);
    inner->addChild(second);
    display->stage->addChild(layer);
    const Ref<BTNControllerGpu> group = make<BTNControllerGpu>(layer, list({ list({ 0, 50, 0, 50 }), nullptr, second }),
        note("click"), note("press"), note("release"), note("nothing"));
    for (const auto& [gesture, expected] : { std::pair{ "p10,10 u", "press0 release0 click0 " },
             { "p100,10 u", "press-1 nothing " }, { "p10,10 m210,10 u", "press0 release0 press2 release2 click2 " },
             { "p10,10 m100,10 u", "press0 release0 nothing " },
             { "p10,10 m100,10 m10,10 u", "press0 release0 release-1 press0 release0 click0 " },
             { "p100,10 m10,10 u", "press-1 release-1 press0 release0 click0 " } })
        EXPECT_EQ(play(gesture), expected) << gesture;
    group->needSlideAndSelect = false;
    EXPECT_EQ(play("p10,10 m210,10 u"), "press0 release0 nothing ");
    group->needSlide = false;
    EXPECT_EQ(play("p10,10 m12,10 u"), "press0 release0 click0 ");
    EXPECT_EQ(play("p10,10 m13,10 u"), "press0 nothing ");
    group->removeIndex(1);
    EXPECT_EQ(play("p210,10 u"), "press1 release1 click1 ");
}

TEST_F(Touches, BecomeClicksAndSlides)
{
    const Ref<Quad> quad = make<Quad>(400, 400);
    display->stage->addChild(quad);
    const Ref<MyMouseEventGpu> tracker = make<MyMouseEventGpu>(quad);
    tracker->setValue("点击", Function([this](const Value&) { heard += "click "; }));
    EXPECT_EQ(play("p10,10 m20,10 u"), "click ");
    EXPECT_EQ(play("p10,10 m21,10 m10,10 u"), "");
    tracker->setValue("滑动", Function([this](const Value& report) {
        heard += report["类型"].toText().string() + report["x"].toText().string() + (report.has("gx") ? "," : "") + " ";
    }));
    EXPECT_EQ(play("p10,10 m20,10 u"), "click 滑动0 ");
    EXPECT_EQ(play("p10,10 m21,10 m25,10 m31,10 u"), "移动0, 移动4, 移动6, 滑动4, ");
    EXPECT_EQ(play("p10,10 m21,10 m25,10 m23,10 u"), "移动0, 移动4, 移动-2, 滑动-1, ");
    EXPECT_EQ(play("p10,10 m21,10 m41,10 . . . u"), "移动0, 移动20, 滑动0, ") << "a finger that rests flings nothing";
    touch(Touch::Phase::Began, 10, 10);
    heard.clear();
    tracker->setValue("停止本次");
    EXPECT_EQ(heard, "滑动0 ");
    EXPECT_EQ(play("m50,10 u"), "");
    EXPECT_EQ(play("p10,10 u"), "click 滑动0 ") << "the moves after a stop do not spoil the next tap";
    tracker->destroyF();
    EXPECT_EQ(play("p10,10 u"), "");
}

TEST_F(Touches, BeginAnewWhenTheFormerEndWasKept)
{
    const Ref<Sprite> layer = make<Sprite>(), tabs = make<Sprite>();
    layer->addChild(make<Quad>(400, 400));
    layer->addChild(tabs);
    tabs->addChild(make<Quad>(50, 50));
    display->stage->addChild(layer);
    const Ref<BTNControllerGpu> tab = make<BTNControllerGpu>(tabs, list({ list({ 0, 50, 0, 50 }) }), note("tab"));
    tab->冒泡方式 = BTNControllerGpu::冒泡_触发禁止; // The press goes on to the layer, the lift does not.
    const Ref<MyMouseEventGpu> tracker = make<MyMouseEventGpu>(layer);
    tracker->setValue("点击", Function([this](const Value&) { heard += "tracker "; }));
    const Ref<BTNControllerGpu> group
        = make<BTNControllerGpu>(layer, list({ list({ 100, 200, 0, 50 }) }), note("group"));
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(play("p10,10 u"), "tab0 ");
        EXPECT_EQ(play("p150,10 m151,10 u"), "tracker group0 ") << "round " << round;
    }
}

TEST_F(Touches, ClickButtonsOnWhatCanBeDraggedButNotOnLists)
{
    const Ref<Sprite> layer = make<Sprite>();
    layer->addChild(make<Quad>(400, 100));
    const Ref<Quad> face = make<Quad>(100, 50);
    layer->addChild(face);
    display->stage->addChild(layer);
    make<BTN_Gpu>(face)->initTouch(nullptr, nullptr, note("click"));
    const Ref<MyMouseEventGpu> tracker = make<MyMouseEventGpu>(layer);
    tracker->_开始移动距离 = 1; // As of what follows the finger at once.
    tracker->setValue("滑动", Function([](const Value&) {}));
    EXPECT_EQ(play("p10,10 m14,10 m15,12 u"), "click ") << "no finger keeps still";
    tracker->takesSlides = true;
    EXPECT_EQ(play("p10,10 m14,10 m15,12 u"), "") << "the list was scrolled";
}

TEST_F(Touches, AreClickedOnceWhereOneTakesClicksAndStillSlideWhatLiesBehind)
{
    const Ref<Sprite> layer = make<Sprite>();
    layer->addChild(make<Quad>(400, 100));
    const Ref<Quad> face = make<Quad>(100, 50), icon = make<Quad>(100, 50);
    icon->x(200);
    layer->addChild(face);
    layer->addChild(icon);
    display->stage->addChild(layer);
    const Ref<BTN_Gpu> button = make<BTN_Gpu>(face);
    button->initTouch(nullptr, nullptr, note("button"));
    button->keepClicks();
    const auto follow = [this](const Ref<DisplayObject>& target, const std::string& name) {
        const Ref<MyMouseEventGpu> tracker = make<MyMouseEventGpu>(target);
        tracker->setValue("点击", Function([this, name](const Value&) { heard += name + " "; }));
        return tracker;
    };
    const Ref<MyMouseEventGpu> tracker = follow(icon, "icon"), list = follow(layer, "list");
    tracker->keepsClicks = true;
    list->takesSlides = true;
    list->setValue("滑动", Function([this](const Value& report) {
        if (report["类型"] == "移动" && report["x"] != 0)
            heard += "slide ";
    }));
    EXPECT_EQ(play("p10,10 u"), "button ");
    EXPECT_EQ(play("p210,10 u"), "icon ");
    EXPECT_EQ(play("p150,10 u"), "list ");
    EXPECT_EQ(play("p10,10 m40,10 m60,10 u"), "slide ");
    EXPECT_EQ(play("p210,10 m240,10 m260,10 u"), "slide ");
}

TEST(Areas, HoldPoints)
{
    const Ref<List> composite = list({ 1, list({ 0, 10, 0, 10 }), 1, list({ 20, 20, 30, 20, 20, 30 }) });
    struct Case {
        unsigned kind;
        Ref<List> shape;
        int x, y;
        bool isIn;
    };
    for (const auto& [kind, shape, x, y, isIn] :
        { Case{ 0, list({ 10, 20, 30, 40 }), 20, 40, true }, { 0, list({ 10, 20, 30, 40 }), 21, 30, false },
            { 1, list({ 0, 0, 10, 0, 0, 10 }), 5, 5, true }, { 1, list({ 0, 0, 10, 0, 0, 10 }), 6, 5, false },
            { 2, composite, 5, 5, true }, { 2, composite, 21, 21, true }, { 2, composite, 15, 5, false },
            { 3, list({ 110, 60, 20 }), 130, 60, true }, { 3, list({ 110, 60, 20 }), 131, 60, false } })
        EXPECT_EQ(make<BTN_Virtual>(kind, shape)->checkIn(x, y), isIn) << kind << " " << x << "," << y;
    const auto square = make<BTN_Virtual>(0u, list({ 0, 10, 0, 10 })),
               other = make<BTN_Virtual>(0u, list({ 0, 5, 0, 5 }));
    EXPECT_TRUE(square->hitTest(other, 10, 10));
    EXPECT_FALSE(square->hitTest(other, 11, 0));
}

TEST_F(Touches, EndWithTheirTracker)
{
    const int before = classOf<MyMouseEventGpu>().live;
    for (const char* end : { "down事件", "up事件" }) {
        const Ref<Quad> quad = make<Quad>(100, 50);
        display->stage->addChild(quad);
        Ref<MyMouseEventGpu> tracker = make<MyMouseEventGpu>(quad);
        tracker->setValue("滑动", note("slide"));
        tracker->setValue("点击", note("click"));
        tracker->setValue(end, Function([&] { std::exchange(tracker, nullptr)->destroyF(); }));
        EXPECT_EQ(play("p10,10 u ."), "") << end;
        quad->removeFromParent(true);
    }
    EXPECT_EQ(classOf<MyMouseEventGpu>().live, before) << "and the frame loop lets go of it";
}
