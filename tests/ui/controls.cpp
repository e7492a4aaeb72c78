/*
 * Drives the controllers that find buttons, texts, numbers and option groups in a library sprite
 * by the names of its children. A test opens the sprite, wraps it in a controller, plays finger
 * gestures at fixed places and compares what the callbacks wrote down. Numbers are checked by
 * reading back which pictures they show and where. Controllers are destroyed at the end, and one
 * test repeats the whole cycle to show that no objects are left over.
 */
#include "ui/controls.h"

#include "ui/MyView/BTNControllerGpu.h"
#include "ui/MyView/BTN_Gpu.h"
#include "ui/MyView/ImageNum.h"
#include "ui/MyView/MySelectSingleBTN.h"
#include "ui/MyView/MyTextfield.h"
#include "ui/MyView/MyViewAllCompsController.h"
#include "ui/Tools/Tool_SpriteUtils.h"
#include "warnings.h"

namespace {

// The character is the part of the link after "Num_", so img_goldNum_1 gives 1. The layer's own x
// is added because alignment moves the layer and not the pictures.
std::string shown(const Ref<ImageNum>& number) // The characters and where each stands.
{
    std::string all;
    const auto* layer = dynamic_cast<const Container*>(number->getChildAt(0).get());
    for (const Ref<DisplayObject>& image : layer->children())
        all += image->classLink.substring(image->classLink.indexOf("Num_") + 4).string() + "@"
            + Value(layer->x() + image->x()).toText().string() + " ";
    return all;
}

} // namespace

TEST_F(Controls, AreFoundByTheirNames)
{
    const Ref<SwfSprite> sprite = open("spr_controls");
    const Ref<MyViewAllCompsController> controls = make<MyViewAllCompsController>(sprite);
    // The members are used directly below, so the test has to stop here if one of them is missing.
    ASSERT_TRUE(controls->MT && controls->MBC && controls->MSB && controls->MNum);
    EXPECT_FALSE(controls->MS);

    EXPECT_TRUE(dynamic_cast<MyTextfield*>(controls->MT->getTextField("tx_name").get()));
    controls->setText("tx_name", 12.5);
    EXPECT_EQ(controls->MT->getText("tx_name"), "12.5");
    // The beginning of a name is enough: tx_na reads tx_name, and writing to tx_ reaches tx_title.
    EXPECT_EQ(controls->MT->getText("tx_na"), "12.5");
    controls->setText("tx_", "a");
    EXPECT_EQ(controls->MT->getText("tx_title"), "a");
    EXPECT_FALSE(controls->MT->getText("tx_none"));

    controls->Fun_mbc_click = note("click ");
    controls->Fun_mbc_down = note("down ");
    controls->Fun_mbc_up = note("up ");
    controls->Fun_mbc_none([this] { heard += "none"; });
    // On release the click is heard before the up. The callback without a button comes last, and
    // it is no longer heard after onEventStop.
    EXPECT_EQ(play("p100,290 u"), "down btn_ok click btn_ok up btn_ok none");
    controls->MBC->onEventStop();
    // Released away from the button, the press gives down and up but no click.
    EXPECT_EQ(play("p100,290 m100,20 u"), "down btn_ok up btn_ok ");
    controls->MBC->Value = 7;
    controls->MBC->clickF("btn_no");
    controls->MBC->Busy = true;
    controls->MBC->clickF("btn_no");
    // The log is cleared when a gesture starts, so only the tap made while Busy is judged here and
    // not the two calls before it.
    EXPECT_EQ(play("p100,290 u"), "");
    EXPECT_EQ(controls->MBC->checkInBtn(300, 290), "btn_no");
    // Being busy still leaves a button to be found at a point, but pausing does not.
    controls->MBC->onPause(nullptr, true);
    EXPECT_FALSE(controls->MBC->checkInBtn(300, 290));

    controls->setNum("num_左", 123);
    EXPECT_EQ(shown(controls->MNum->getNum("num_左")), "1@0 2@12 3@24 ");
    controls->destroyF();
}

TEST_F(Controls, LeaveNothingBehind)
{
    // One full life of the controls, including a text set after destroyF, which must neither fail
    // nor create anything that stays.
    const auto openAndClose = [&] {
        const Ref<SwfSprite> sprite = open("spr_controls");
        const Ref<MyViewAllCompsController> controls = make<MyViewAllCompsController>(sprite);
        controls->Fun_mbc_click = note("");
        controls->setNum("num_左", 123);
        play("p100,290 u");
        controls->destroyF();
        controls->setText("tx_name", "late");
        sprite->removeFromParent(true);
        device.step(2);
    };
    // Lists the live objects by class, so that a difference names the class that leaks.
    const auto count = [] {
        std::string all;
        for (const Class* type : Class::all())
            all += std::string(type->name) + " " + std::to_string(type->live) + "\n";
        return all;
    };
    // The first round may fill caches that are meant to stay. The second is therefore compared
    // with the first and not with an empty start.
    openAndClose();
    const std::string first = count();
    openAndClose();
    EXPECT_EQ(count(), first);
    EXPECT_EQ(Screen::current().typing->numChildren(), 0);
}

TEST_F(Controls, ButtonsPutTheValueInFront)
{
    const Ref<MyViewBtnController> buttons = make<MyViewBtnController>(open("spr_controls"), note(""));
    buttons->clickF("btn_ok");
    // A Value of 0 counts as set. From then on the callback gets the value first and the name
    // second.
    buttons->Value = 0;
    buttons->clickF("btn_ok");
    EXPECT_EQ(heard, "btn_ok 0=btn_ok ");
    buttons->destroyF();
}

TEST_F(Controls, NumbersAreAlignedPaddedAndShort)
{
    // Characters are 12 apart. For two of them 右 moves the layer by one step, -12, and 中 by half
    // of that, -6. The end is the right edge including the number's own x: four characters give
    // 100 + 48 = 148. A setting of -1 switches padding or shortening off.
    const struct {
        const char* align;
        int fewest;
        double tenThousands;
        Value value;
        const char* expected;
        double end;
    } cases[] = {
        { "左", -1, -1, 12.5, "1@0 2@12 小数点@24 5@36 ", 148 },
        { "中", -1, -1, 12, "1@-6 2@6 ", 118 },
        { "右", -1, -1, -7, "减@-12 7@0 ", 112 },
        { "左", 3, -1, 7, "0@0 0@12 7@24 ", 136 },
        { "左", 3, -1, 1234, "1@0 2@12 3@24 4@36 ", 148 },
        { "左", -1, 100000, 123456, "1@0 2@12 万@24 ", 136 },
        { "左", -1, 100000, 99999, "9@0 9@12 9@24 9@36 9@48 ", 160 },
        { "左", -1, -1, "1?2", "1@0 2@24 ", 136 },
        { "左", -1, -1, nullptr, "", 100 },
    };
    for (const auto& [align, fewest, tenThousands, value, expected, end] : cases) {
        const Ref<ImageNum> number = make<ImageNum>("gold", "SWF_Default");
        number->x(100);
        number->setValue("对齐", align);
        number->setValue("最少位数", fewest);
        number->setValue("万", tenThousands);
        // Another number is shown first, so that the next call has to replace its pictures. For
        // null none may remain.
        number->showF(88);
        number->showF(value);
        EXPECT_EQ(shown(number), expected);
        EXPECT_EQ(number->getValue("右边x"), end) << expected;
        number->destroyF();
    }
}

TEST_F(Controls, NumbersCountTintAndKeepTheirPictures)
{
    const Ref<ImageNum> number = make<ImageNum>("big", "SWF_Default");
    std::string all;
    const auto take = [&] { all += number->NowStr.string() + " "; };
    number->runF([&] { all += "end"; }, 0, 10, 4, "x", "%");
    take();
    for (int frame = 0; frame < 5; ++frame) {
        device.step();
        take();
    }
    // The start is shown at once. Ten in four frames is 2.5 a step, rounded down to 2, 5, 7 and
    // 10, and the end is called one step after the last value.
    EXPECT_EQ(all, "x0% x2% x5% x7% x10% endx10% ");

    // The digits are made in advance, so showing 1 and 2 takes them from the cache and only the
    // extra character adds a live picture.
    ImageNum::_手动缓存("big", "SWF_Default");
    const int live = classOf<SwfImage>().live;
    number->setValue("颜色仅数字", true);
    number->setValue("颜色", 0xFF0000);
    number->showF("暴12");
    const auto* layer = dynamic_cast<const Container*>(number->getChildAt(0).get());
    EXPECT_EQ(layer->getChildAt(0)->color(), 0xFFFFFFu);
    EXPECT_EQ(layer->getChildAt(1)->color(), 0xFF0000u);
    const Ref<DisplayObject> one = layer->getChildAt(1);
    number->showF("");
    // A picture that goes back must lose its tint and its parent, or the next number to use it
    // would show up in red.
    EXPECT_EQ(one->color(), 0xFFFFFFu);
    EXPECT_FALSE(one->parent());
    EXPECT_EQ(classOf<SwfImage>().live, live + 1) << "only 暴 is new";
    number->destroyF();
}

TEST_F(Controls, NumbersReadTheNamesOfTheirPlaces)
{
    // The warning is announced first because the third place names a library that does not exist.
    expectWarning("没有SWF");
    const Ref<Sprite> sprite = make<Sprite>();
    const auto place = [&](const char* name, const char* link) {
        const Ref<Image> image = make<Image>(Texture::fromColor(10, 10));
        image->name = name;
        image->classLink = link;
        sprite->addChild(image);
    };
    // Settings are read from both the name and the link, and the name wins: white replaces gold
    // here, and 右 replaces 中 in the next one. What the name leaves out, such as the colour of
    // num_b, comes from the link.
    place("num_a_字体white_颜色FF0000", "img_gold_swfSWF_Default");
    place("num_b_对齐右", "img_gold_0_对齐中_颜色0x00FF00");
    place("num_c_swf_SWF_None", "img_gold_0");
    const Ref<Map> numbers = Tool_SpriteUtils::onGetAll_ImageNum(sprite);
    std::string found;
    for (const auto& [key, value] : *numbers) {
        const Ref<ImageNum> number = value.to<Ref<ImageNum>>();
        number->showF(12);
        const auto* layer = dynamic_cast<const Container*>(number->getChildAt(0).get());
        found += key.toText().string() + ":";
        // Without its library num_c has no pictures, so only its key is written.
        if (layer->numChildren() > 0)
            found += layer->getChildAt(0)->classLink.string() + "," + Value(layer->x()).toText().string() + ","
                + Value(layer->getChildAt(0)->color()).toText().string();
        found += " ";
    }
    EXPECT_EQ(found, "num_a:img_whiteNum_1,0,16711680 num_b:img_goldNum_1,-12,65280 num_c: ");
    EXPECT_NE(log.find("没有SWF：SWF_None"), log.npos);
}

TEST_F(Controls, TabsShowTheirPages)
{
    const Ref<SwfSprite> sprite = open("spr_controls");
    const Ref<MyViewSelectBtnController> groups = make<MyViewSelectBtnController>(sprite, note(""));
    const Ref<MySelectSingleBTN> tabs = groups->getSBtn("页");
    EXPECT_EQ(heard, "") << "the first tab is selected silently";
    EXPECT_EQ(tabs->getNowName(), "btn_属性");
    EXPECT_EQ(tabs->getAllSelected()[0], true);
    ASSERT_TRUE(tabs->sprSecond);
    // The page's link is the link of the sprite followed by the tab's name without btn_, so btn_属性
    // shows spr_controls_属性.
    EXPECT_EQ(tabs->sprSecond->classLink, "spr_controls_属性");
    EXPECT_EQ(tabs->sprSecond->y(), 66);

    EXPECT_EQ(play("p100,370 u"), "") << "selected already";
    EXPECT_EQ(play("p240,370 u"), "页=btn_特质 ");
    EXPECT_EQ(tabs->sprSecond->classLink, "spr_controls_特质");
    // The clips show the state: frame 2 for the selected tab and frame 0 for the other.
    EXPECT_EQ(tabs->getBTN_by_Name("btn_特质")->MC["currentFrame"], 2);
    EXPECT_EQ(tabs->getBTN_by_Name("btn_属性")->MC["currentFrame"], 0);
    // When cancelling is allowed, a tap on the selected tab clears it. The callback still gets the
    // tab's name, Now becomes -1 and the page goes.
    tabs->canCancel = true;
    EXPECT_EQ(play("p240,370 u"), "页=btn_特质 ");
    EXPECT_EQ(tabs->Now, -1);
    EXPECT_FALSE(tabs->sprSecond);
    // Given no name, the pause reaches this group. It stops the finger, while setNow can still be
    // used.
    groups->onPauseF(nullptr, true);
    groups->clickF("页", "btn_属性");
    EXPECT_EQ(play("p240,370 u"), "");
    groups->setNow("页", 0);
    EXPECT_EQ(tabs->Now, 0);
    groups->onPauseF("页", false);
    heard.clear();
    tabs->canCancel = false;
    // An index of -1 clears the selection even when cancelling by tap is not allowed.
    tabs->clickF(-1);
    EXPECT_EQ(heard + std::to_string(tabs->Now), "-1") << "clears it silently";
    groups->destroyF();
    EXPECT_FALSE(sprite->getChildByName("SBtn_页"));
}

TEST_F(Controls, BoxesAndSwitchesToggle)
{
    const Ref<MyViewSelectBtnController> groups = make<MyViewSelectBtnController>(open("spr_controls"), note(""));
    const Ref<MySelectSingleBTN> boxes = groups->getSBtn("勾选"), toggle = groups->getSBtn("开关");
    // A tick and its removal are reported alike, by index. Box 1 was ticked from the start, so 1
    // and 2 remain after 0 is taken back.
    EXPECT_EQ(play("p100,550 u p210,550 u p100,550 u"), "勾选=0 勾选=2 勾选=0 ");
    EXPECT_EQ(boxes->getAllSelected().object()->keys()->join(), "1,2");
    EXPECT_EQ(boxes->getNow(0), false);
    EXPECT_TRUE(boxes->getAllSelected(true).has("btn_2"));

    // A switch reports its new state instead of an index.
    EXPECT_EQ(play("p300,550 u p300,550 u"), "开关=true 开关=false ");
    groups->setNow("开关", 0);
    const Value clip = toggle->Arr->at(0)["MC"];
    EXPECT_EQ(play("p300,550 m300,20 u"), "");
    EXPECT_EQ(clip["currentFrame"], 2) << "a press that slides off leaves it on";
    EXPECT_EQ(toggle->getNow(0), true);
    groups->destroyF();
}

TEST_F(Controls, OptionsScroll)
{
    const Ref<MyViewSelectBtnController> groups = make<MyViewSelectBtnController>(open("spr_controls"), note(""));
    const Ref<MySelectSingleBTN> group = groups->getSBtn("滑动");
    EXPECT_EQ(play("p800,290 u"), "滑动=1 ");
    // A move of 2 still counts as a tap and selects the option.
    EXPECT_EQ(play("p690,290 m692,290 u"), "滑动=0 ") << "a finger is never quite still";
    // Plays a drag, which must select nothing, lets 30 steps pass and tells from the two arrows in
    // which directions there is more to scroll to.
    const auto marks = [&](const std::string& gesture) {
        EXPECT_EQ(play(gesture), "") << "a drag is no tap";
        device.step(30);
        return std::string(group->Spr->getChildByName("_可滑动左")->visible() ? "<" : "")
            + (group->Spr->getChildByName("_可滑动右")->visible() ? ">" : "");
    };
    // The first drag reaches the right end, so only the left arrow shows. The short one back stops
    // in between, and the last returns to the start.
    EXPECT_EQ(marks("p960,290 m900,290 m700,290 u"), "<");
    EXPECT_EQ(marks("p700,290 m720,290 m770,290 m769,290 u"), "<>");
    EXPECT_EQ(marks("p660,290 m700,290 m900,290 u"), ">");
    groups->destroyF();
}

TEST_F(Controls, OptionsMayHaveNumbers)
{
    // The names skip number 1. By index, the options stand at their own numbers, so place 1 is
    // empty and the click reports 2. By name, they are packed, so btn_2 is in place 1 and is
    // reported by name.
    for (const auto& [type, expected] : { std::pair{ MySelectSingleBTN::ValueType_ArrayIndex, "2 -" },
             { MySelectSingleBTN::ValueType_Name, "btn_2 btn_2" } }) {
        const Ref<Sprite> sprite = make<Sprite>();
        for (const char* name : { "btn_0", "btn_2" }) {
            const Ref<SwfSprite> clip = manager->getMcFromSwf("SWF_Default", "mc_check");
            clip->name = name;
            sprite->addChild(clip);
        }
        const Ref<MySelectSingleBTN> group
            = MySelectSingleBTN::creatBtnFromSprite(sprite, note(""), nullptr, "btn_", false, type);
        heard.clear();
        group->clickNameF("btn_2");
        const Value second = group->Arr->at(1);
        EXPECT_EQ(heard + (second.isAbsent() ? "-" : second["name"].toText().string()), expected);
        group->destroyF();
    }
}
