/*
 * Plays a small generated clip through the wrappers that the user interface puts around library
 * clips, and checks when they advance, report their end and leave the display. Time passes only
 * when a test steps the device, and touches are sent by hand, so each run is exact. Callbacks
 * write into a shared log that take returns and empties, so an expectation covers just what
 * happened since the one before. The newer and the classic one-shot holders are tested separately
 * because they differ in what an early end reports.
 */
#include "ui/widgets.h"

#include "ui/MyView/BTN_Gpu.h"
#include "ui/MyView/ImageNum.h"
#include "ui/MyView/MyMC.h"
#include "ui/MyView/TmpMovieClip.h"
#include "ui/Tools/Tool_SpriteUtils.h"
#include "ui/classic/TmpMovieClip_Ori.h"

#include <regex>

namespace {

// Builds a library with a still sprite and a clip of ten frames. The one box stands at x = frame
// number, so a test can tell where it is by the frame.
struct Clips : Widgets {
    Clips()
    {
        std::string frames;
        // Each frame is a list with a single child, so the brackets written here are those of the
        // frames, and the list around them is added below.
        for (int frame = 0; frame < 10; ++frame)
            frames += (frame ? ",[" : "[") + child("img_box", "box", frame) + "]";
        // One instance of the box is enough, since no frame shows two. The frame event is keyed by
        // frame number and belongs to frame 4.
        read(R"({"img":{"img_box":[0,0]},"spr":{"spr_still":[)" + child("img_box", "box")
            + R"(]},"mc":{"mc_walk":{"frames":[)" + frames
            + R"(],"labels":[],"frameEvents":{"4":"step"},"objCount":{"img_box":["img",1]}}}})");
    }
    Ref<SwfMovieClip> walk() { return library->createMovieClip("mc_walk"); }
    // Puts an object on the view layer and returns it with its own type, so it can be made, shown
    // and kept in one expression.
    template <class T>
    Ref<T> shown(const Ref<T>& object)
    {
        root->LayerView->addChild(object);
        return object;
    }
};

} // namespace

TEST_F(Clips, AreSteppedByTheGame)
{
    const Ref<MyMC> player = shown(make<MyMC>(walk()));
    player->frameFunction = [&] { heard += std::to_string(player->currentFrame()) + " "; };
    player->compFun = note("end");
    player->addEvent(note("step"));
    device.step(3);
    EXPECT_EQ(take(), "") << "it does not play by itself";
    player->play();
    // Frame 0 is showing already and is not reported. The event of frame 4 is heard before the
    // frame itself, and without a loop nothing follows the end, although there are steps left.
    device.step(15);
    EXPECT_EQ(take(), "1 2 3 step 4 5 6 7 8 9 end ");
    EXPECT_TRUE(player->isComplete());
    // With the loop on, the end is still reported at each wrap and play continues at 0.
    player->loop(true);
    player->gotoAndPlay(8);
    device.step(4);
    EXPECT_EQ(take(), "8 9 end 0 1 ");
    player->pauseF();
    device.step(4);
    EXPECT_EQ(take(), "");

    player->gotoAndStop(3);
    player->loop(false);
    // A target past the end is held at the last frame, 9, which counts as reaching the end. The
    // second call changes no frame and so reports nothing.
    player->gotoF(50);
    player->gotoF(50);
    EXPECT_EQ(take(), "3 9 end ");
    player->fps(20);
    // At 20 frames a second a frame lasts 50 ms, so 100 ms go back from 9 to 8 and 7 and use up
    // the time exactly.
    player->enterPrePlayF(100);
    EXPECT_EQ(take(), "8 7 ") << "two frames of 50 ms";
    player->enterPlayF();
    EXPECT_EQ(take(), "") << "nothing was left of them";
    player->gotoF(0);
    // Without a loop, stepping back from frame 0 does nothing. With it, the player wraps to 9 and
    // reports the end.
    player->preFrame();
    EXPECT_EQ(take(), "0 ");
    player->loop(true);
    player->preFrame();
    EXPECT_EQ(take(), "9 end ");

    // The two static calls reach the player although it was paused and stopped on its own before.
    MyMC::resumeAllF();
    device.step(4);
    EXPECT_NE(take(), "");
    MyMC::pauseAllF();
    device.step(4);
    EXPECT_EQ(take(), "");

    // A destroyed player still answers: it says it is complete and gives a frame number far beyond
    // its ten frames.
    player->destroyF();
    EXPECT_TRUE(player->isComplete());
    EXPECT_EQ(player->currentFrame(), 999999);
    player->gotoAndPlay(1);
    EXPECT_FALSE(MyMC::onNewByMc(nullptr));
}

TEST_F(Clips, GoOnPlacingWhatTheToolkitPutsIntoThem)
{
    // One frame with three children, placed at x 5, 20 and 40 with the same scale. The last one is
    // renumbered so that it is an instance of its own.
    const auto frames = [&](double scale) {
        return "[" + child("img_box", "num_hit", 5, 0, scale, scale) + ","
            + child("img_box", "btn_a", 20, 0, scale, scale) + ","
            + std::regex_replace(child("img_box", "btn_b", 40, 0, scale, scale), std::regex("index\":0"), "index\":2")
            + "]";
    };
    // Only the first match after btn_a is changed, so this has to be applied to each frame before
    // they are joined.
    const auto second = [](std::string text) { // The three are instances 0 to 2 of one symbol.
        const std::size_t place = text.find("index\":0", text.find("btn_a"));
        return text.replace(place, 8, "index\":1");
    };
    read(R"({"img":{"img_box":[0,0]},"mc":{"mc_hit":{"frames":[)" + second(frames(2)) + "," + second(frames(3))
        + R"(],"labels":[],"objCount":{"img_box":["img",3]}}}})");
    const Ref<SwfMovieClip> clip = shown(library->createMovieClip("mc_hit"));
    const Ref<ImageNum> number = make<ImageNum>("hit", "SWF_Test");
    // The number takes the place of the named child. The clip must then place the number at the
    // next frame and not bring back its own picture.
    number->setValue("父对象", clip->getChildByName("num_hit"));
    std::vector<Ref<BTN_Gpu>> buttons;
    for (const char* name : { "btn_a", "btn_b" })
        buttons.push_back(Tool_SpriteUtils::onWrapBtn(clip->getChildByName(name)));
    clip->gotoAndStop(1);
    EXPECT_EQ(clip->getChildByName("num_hit"), number);
    for (const Ref<BTN_Gpu>& button : buttons) {
        EXPECT_EQ(clip->getChildByName(button->name), button);
        // The box is 10 wide and frame 1 scales by 3. If both the button and the picture inside it
        // were scaled, the width would be 90.
        EXPECT_EQ(button->width(), 30) << "scaled once";
    }
}

TEST_F(Clips, ShowOnceAndGo)
{
    const auto show = [&](const char* end) { return shown(make<TmpMovieClip>(walk(), note("called"), end)); };
    Ref<TmpMovieClip> holder = show(TmpMovieClip::End_go);
    device.step(8);
    EXPECT_EQ(take(), "");
    device.step(2);
    EXPECT_EQ(take(), "called ");
    EXPECT_TRUE(holder->End);
    EXPECT_FALSE(holder->parent());

    // This kind reports the end but stays. Playing it again must not report twice, and End turns
    // true only once it is removed from the display.
    holder = show(TmpMovieClip::End_stay);
    device.step(10);
    holder->playF();
    device.step(10);
    EXPECT_EQ(take(), "called ") << "once";
    EXPECT_FALSE(holder->End);
    holder->addStageRemoveListener();
    holder->removeFromParent();
    EXPECT_TRUE(holder->End);

    struct Case {
        const char* end;
        Point early, late;
        bool isEarly, isLate; // Whether the touch ends the clip.
    };
    // The early touch comes before the clip has played, the late one after its ten frames. The box
    // then stands at x 9, so a touch at 12 hits it and one at 500 misses.
    for (const auto& [end, early, late, isEarly, isLate] :
        { Case{ TmpMovieClip::End_touch, { 12, 5 }, { 12, 5 }, false, true },
            { "点击", { 12, 5 }, { 500, 5 }, false, false },
            { TmpMovieClip::End_touchScreen, { 500, 5 }, { 500, 5 }, false, true },
            { TmpMovieClip::End_never, { 500, 5 }, { 12, 5 }, false, true } }) {
        holder = show(end);
        touch(Touch::Phase::Began, early);
        touch(Touch::Phase::Ended, early);
        EXPECT_EQ(holder->End, isEarly) << end;
        device.step(16);
        touch(Touch::Phase::Began, late);
        touch(Touch::Phase::Ended, late);
        EXPECT_EQ(holder->End, isLate) << end;
        EXPECT_EQ(take(), isLate ? "called " : "") << end;
        // Destroying this holder is silent, even in the case where no touch has ended it yet.
        holder->destroyF();
        EXPECT_EQ(take(), "") << end;
    }

    // A still sprite has no frames to wait for, so the first tap ends it. Given neither a callback
    // nor a way to end, the constructor throws.
    holder = shown(make<TmpMovieClip>(library->createSprite("spr_still"), note("called"), "点击"));
    play("p5,5 u");
    EXPECT_EQ(take(), "called ");
    EXPECT_THROW(make<TmpMovieClip>(library->createSprite("spr_still")), Error);
    EXPECT_TRUE(make<TmpMovieClip>(nullptr, note("called"))->End);
    EXPECT_EQ(take(), "called ") << "without a clip at once";

    holder = show(TmpMovieClip::End_touchScreen);
    device.step(12);
    root->LayerView->removeChildren(0, -1, true);
    play("p5,5 u");
    EXPECT_EQ(take(), "") << "its screen has gone";
}

TEST_F(Clips, OfTheClassicListGoToo)
{
    const Ref<Stage> stage = Screen::current().classic;
    const auto show = [&](const char* end) {
        const Ref<TmpMovieClip_Ori> holder = make<TmpMovieClip_Ori>(walk(), note("called"), end);
        stage->addChild(holder);
        return holder;
    };
    Ref<TmpMovieClip_Ori> holder = show("nor");
    device.step(8);
    EXPECT_EQ(take(), "");
    device.step(2);
    EXPECT_EQ(take(), "called ");
    EXPECT_TRUE(holder->End);

    // This kind reports its end but stays on the stage until it is destroyed, which does not
    // report again.
    holder = show("手动");
    device.step(20);
    EXPECT_EQ(take(), "called ");
    EXPECT_EQ(holder->parent(), stage);
    holder->destroyF();
    EXPECT_EQ(take(), "");

    // The first tap comes while the clip plays and is ignored. The second is beside the box and
    // ends only the kind that listens to the whole screen. The third is on the box, and the log
    // shows that each kind reported just once.
    for (const auto& [end, isElsewhere] : { std::pair{ "点击", false }, { "屏幕点击", true } }) {
        holder = show(end);
        play("p500,5 u");
        device.step(10);
        EXPECT_FALSE(holder->End) << end;
        play("p500,5 u");
        EXPECT_EQ(holder->End, isElsewhere) << end;
        play("p12,5 u");
        EXPECT_EQ(take(), "called ") << end;
    }
    // Unlike the newer holder, this one reports when it is destroyed or removed before its end.
    show("nor")->destroyF();
    EXPECT_EQ(take(), "called ") << "also when it is ended early";
    show("nor")->removeFromParent(true);
    EXPECT_EQ(take(), "called ");
}
