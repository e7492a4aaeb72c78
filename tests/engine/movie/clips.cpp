#include "device/hearing.h"

#include "engine/base/Util.h"
#include "engine/fairground.h"
#include "engine/movie/ButtonLogic.h"
#include "engine/movie/ExecQScript.h"
#include "engine/movie/QDisplacementMapFilter.h"
#include "engine/movie/QPDParticleSystem.h"
#include "engine/movie/SoundWave.h"
#include "engine/movie/QTextField.h"
#include "ui/MyView/MyQMovieClip.h"

TEST_F(Fairground, ShowsEachKindOfElement)
{
    const Ref<QMovieClip> root = clip();
    EXPECT_EQ(root->numChildren(), 0) << "it begins later";
    root->gotoAndStop(0);
    std::string shown;
    for (const Ref<DisplayObject>& child : root->children())
        shown += std::string(child->objectClass().name) + " ";
    EXPECT_EQ(shown, "LargeImage QShap QImage QMovieClip QQuadSection QPDParticleSystem QSprite3D ");
    EXPECT_EQ(take(),
        "mcName QImage:mask2\nEVENT_ADD_MOVIE_CLIP QMovieClip:\nmcName QQuadSection:圆形遮罩_dial\n"
        "mcName QPDParticleSystem:粒子_sparks\nmcProp \"道具_gift\"\nframe 0\n");
    EXPECT_EQ(root->getChildAt(0)->width(), 30) << "two pieces of 10, the second 20 to the right";
    EXPECT_EQ(root->getChildAt(1)->width(), 30) << "drawings have the library's input scale";
    EXPECT_EQ(root->getChildAt(3)->mask(), root->getChildAt(2));
    EXPECT_EQ(root->getChildAt(4)->mask(), root->getChildAt(2));
    EXPECT_FALSE(root->getChildAt(5)->mask());

    root->gotoAndStop(1);
    EXPECT_EQ(take(), "area [{\"id\":\"gate\",\"x\":1,\"y\":2,\"w\":3,\"h\":4}]\nframe 1\n")
        << "what only moves is not announced again";
    EXPECT_EQ(root->getChildAt(3)->x(), 15);
    EXPECT_EQ(root->getChildAt(3)->mask(), root->getChildAt(2));
    EXPECT_EQ(root->getCurrAreaById("gate")["w"], 3);

    root->gotoAndStop(2); // A picture takes the emitter's place, which only stops.
    EXPECT_EQ(take(),
        "mcName QImage:last\nmove {\"x\":10,\"y\":-4,\"moveType\":1}\narea "
        "[{\"id\":\"gate\",\"x\":1,\"y\":2,\"w\":3,\"h\":4}]\nframe 2\n");
    EXPECT_EQ(root->numChildren(), 8);
    root->dispose();
    EXPECT_EQ(classOf<QPDParticleSystem>().live, 0);
}

TEST_F(Fairground, EmitsWhatEachKeyframeNames)
{
    library["pObj"].set("smoke", library["pObj"]["sparks"]);
    library["mcObjs"].set("fire", parseJson(R"({"totalFrame":2,"frameTime":33,"layers":[[
        {"libName":"spark","mcName":"粒子_sparks","x":5,"y":5,"frameNum":0},
        {"libName":"spark","mcName":"粒子_smoke","x":5,"y":5,"frameNum":0}]]})"));
    const Ref<QMovieClip> fire = clip("fire");
    fire->gotoAndStop(0);
    const Ref<DisplayObject> sparks = fire->getChildByName("粒子_sparks");
    ASSERT_TRUE(sparks);
    fire->gotoAndStop(1);
    const Ref<DisplayObject> smoke = fire->getChildByName("粒子_smoke");
    ASSERT_TRUE(smoke);
    EXPECT_NE(smoke, sparks);
    EXPECT_EQ(fire->numChildren(), 1);
}

TEST_F(Fairground, ShowsTextsAndPanels)
{
    const Ref<QMovieClip> sign = clip("sign");
    sign->gotoAndStop(0);
    ASSERT_EQ(sign->numChildren(), 2);
    const Ref<QTextField> text = dynamic_cast<QTextField*>(sign->getChildAt(0).get());
    ASSERT_TRUE(text);
    EXPECT_EQ(text->text(), "Open");
    EXPECT_EQ(text->x(), 3);
    EXPECT_EQ(sign->getChildAt(1)->objectClass().name, std::string("QUI"));
    sign->gotoAndStop(1);
    EXPECT_EQ(sign->getChildAt(0), text);
    EXPECT_EQ(text->text(), "Shut");
    EXPECT_EQ(text->x(), 9);
}

TEST_F(Fairground, SoundsEndWithTheirLibrary)
{
    library.set("sObj", record({ { "bang", make<Bytes>(wave()) } }));
    const Ref<QSoundChannel> first = Util::playSound("bang", "fairground", 1);
    ASSERT_TRUE(first);
    const Value parts = record({ { "noise", "bang;fairground" } });
    device.step(4);
    Util::playSoundFromStr(parts, "noise");
    EXPECT_EQ(parts["noise"][1], "fairground");
    expectWarning("隶属库文件:sounds");
    EXPECT_FALSE(Util::playSound("bang", ""));
    QAssetManager::getInstance()->disposeLib("fairground");
    device.step(2);
    const double end = first->position();
    device.step(4);
    EXPECT_EQ(first->position(), end);
    EXPECT_EQ(PlaySound::SoundBaCatch->size(), 0);
}

TEST_F(Fairground, PlaysByFramesAndLabels)
{
    const Ref<QMovieClip> root = clip();
    const auto steps = [&](int count) {
        device.step(count);
        return frames();
    };
    root->play();
    EXPECT_EQ(steps(7), "0 1 2 3 4 5 null 0 ");
    root->gotoAndPlayLabel("open");
    EXPECT_EQ(steps(4), "0 1 open 2 3 4 ") << "its end label follows, twice as fast, but no faster than the game";
    root->gotoAndPlayLabel("once");
    EXPECT_EQ(steps(5), "1 2 3 once ");
    EXPECT_TRUE(root->isLoopStop());
    EXPECT_FALSE(root->isPlay());
    root->gotoAndPlayLabel("once", false, true);
    EXPECT_EQ(steps(5), "3 2 1 once ");
    EXPECT_TRUE(root->gotoAndPlayLabel("none").isAbsent());
    EXPECT_EQ(steps(2), "0 1 2 ");
    root->gotoAndStop(4);
    root->nextFrame();
    root->nextFrame();
    root->prevFrame(); // The clip does not loop since "once".
    EXPECT_EQ(frames(), "4 5 null 4 ");

    // A listener that goes elsewhere at the end has the last word.
    const Function again = [&] { root->gotoAndPlayLabel("run"); };
    root->addEventListener(QMovieClip::EVENT_FRAME_COMPLETE, again);
    root->gotoAndPlayLabel("open");
    EXPECT_EQ(steps(3), "0 1 open 2 3 ");
    root->timeScale(0.25);
    EXPECT_EQ(root->frameTime, 66) << "33 at half its speed, for the label has twice that";
    root->removeEventListener(QMovieClip::EVENT_FRAME_COMPLETE, again);
    root->gotoAndPlayLabel("open");
    EXPECT_EQ(root->frameTime, 132);
}

TEST_F(Fairground, RunsScriptsAndStartsEffects)
{
    const Ref<QMovieClip> root = clip();
    for (int round = 0; round < 2; ++round)
        root->gotoAndStop(1);
    ASSERT_TRUE(root->ecq);
    EXPECT_EQ(root->ecq->vobj->get("count"), 2);

    root->gotoAndStop(3);
    const Ref<QMovieClip> puff = dynamic_cast<QMovieClip*>(root->getChildAt(root->numChildren() - 1).get());
    ASSERT_TRUE(puff);
    EXPECT_EQ(puff->mcName(), "flag");
    EXPECT_EQ(puff->x(), 7);
    root->gotoAndStop(2);
    const int count = root->numChildren();
    root->gotoAndStop(3);
    EXPECT_EQ(root->numChildren(), count) << "the one of that name is there already";
    device.step(4);
    EXPECT_EQ(root->numChildren(), count - 1) << "it plays once and goes";

    library.set("isTrusted", false); // The library as from a file that nobody has signed.
    const Ref<QMovieClip> other = clip();
    other->gotoAndStop(1);
    EXPECT_FALSE(other->ecq);
}

TEST_F(Fairground, EffectsThatLastBeginAndEndWithTheirLabel)
{
    add("aura", R"({"totalFrame":6,"frameTime":33,"layers":[[{"libName":"pennant","x":0,"y":0,"frameNum":5}]],
        "frameLabels":{"开始":{"begin":0,"end":2,"e_label":"循环"},"循环":{"begin":2,"end":4},
            "结束":{"begin":4,"end":6,"noLoop":true}}})");
    add("saint", R"({"totalFrame":4,"frameTime":33,"layers":[[{"libName":"pennant","x":0,"y":0,"frameNum":3}]],
        "frameLabels":{"pray":{"begin":0,"end":2},"go":{"begin":2}},
        "effects":{"0":[{"mcName":"aura","p":{"fl":true,"isFollow":true,"x":5}}]}})");
    const Ref<QMovieClip> saint = clip("saint");
    saint->isInEffectMC(false);
    saint->gotoAndPlayLabel("pray");
    const Ref<Stage> stage = Config::NowGpu->stage;
    device.step(6);
    ASSERT_EQ(stage->numChildren(), 2) << "one, however often the frame comes";
    const Ref<QMovieClip> aura = dynamic_cast<QMovieClip*>(stage->getChildAt(1).get());
    EXPECT_EQ(aura->getCurrLabel(), "循环");
    saint->x(30);
    EXPECT_EQ(aura->x(), 35);
    saint->gotoAndPlayLabel("go");
    EXPECT_EQ(aura->getCurrLabel(), "结束");
    device.step(4);
    EXPECT_EQ(stage->numChildren(), 1);
}

TEST_F(Fairground, ChangesWhatItsLinksShow)
{
    const Ref<QMovieClip> root = clip();
    root->replaceLinkDisplay("pennant", "left");
    root->visibleLinkDisplay("banner", false);
    root->gotoAndStop(0);
    const auto* nested = dynamic_cast<QMovieClip*>(root->getChildAt(3).get());
    const auto textureOf = [&](const Ref<DisplayObject>& element) { return Value(element)["texture"]; };
    EXPECT_EQ(textureOf(nested->getChildAt(0)), library["ts"]["left"]["t"]);
    EXPECT_FALSE(root->getLinkDisplay("banner")->visible());
    root->scaleLinkDisplay("banner", 2);
    EXPECT_EQ(root->getChildAt(0)->width(), 60);
    EXPECT_EQ(root->getChildAt(0)->x(), 10 + 15);

    root->scale(2);
    root->direction(-1);
    EXPECT_EQ(root->scaleX(), -2);
    EXPECT_EQ(root->scaleY(), 2);
    const Ref<Quad> flagpole = make<Quad>();
    root->bindDisplay(flagpole, Point{ 10, -20 });
    root->x(100);
    EXPECT_EQ(flagpole->x(), 110);
    EXPECT_EQ(flagpole->y(), -20);
    EXPECT_EQ(root->parent()->getChildIndex(flagpole), root->parent()->getChildIndex(root) + 1);
}

TEST_F(Fairground, HasWavesOfWaterAndSound)
{
    const Ref<Quad> pond = make<Quad>(10, 8);
    const Value layer = record({ { "op", record({ { "wn", 2 } }) } });
    const Ref<Texture> map = make<QDisplacementMapFilter>(pond, layer)->map();
    EXPECT_EQ(map, make<QDisplacementMapFilter>(pond, layer, 20, 12)->map()) << "of the same size";
    const Ref<Bitmap> water = map->root()->bitmap();
    EXPECT_EQ(water->height(), 24);
    EXPECT_EQ(water->pixel(3, 0), 0xFFFF0000);
    EXPECT_EQ(water->pixel(3, 6), 0xFF0000FF);
    EXPECT_EQ(water->pixel(3, 12), 0xFFFF0000);

    const Ref<SoundWave> wave = make<SoundWave>(pond, 5, 4);
    Config::NowGpu->stage->addChild(wave);
    EXPECT_EQ(wave->width(), 10);
    wave->out();
    wave->out();
    device.step(10);
    EXPECT_LT(wave->alpha(), 0.5);
    EXPECT_TRUE(wave->parent());
    device.step(8);
    EXPECT_FALSE(wave->parent());
}

namespace {

struct Buttons : Fairground {
    // A clip of one frame with these children, and a hot area around them.
    Ref<QMovieClip> button(const std::string& name, std::initializer_list<const char*> children)
    {
        const Value area = record({ { "id", "热区" }, { "x", 0 }, { "y", 0 }, { "w", 40 }, { "h", 40 } });
        library["mcObjs"].set("empty",
            record({ { "totalFrame", 1 }, { "frameTime", 33 }, { "layers", list() },
                { "areaObject", record({ { 0, list({ area }) } }) } }));
        const Ref<QMovieClip> made = make<QMovieClip>(library, "empty");
        made->name = name;
        made->touchable(true);
        for (const char* child : children) {
            const Ref<Quad> look = make<Quad>(10, 10);
            look->name = child;
            made->addChild(look);
        }
        for (const char* event : { ButtonLogic::EVENT_CLICK, ButtonLogic::EVENT_RADIO_BUTTON_SELECT,
                 ButtonLogic::EVENT_CHECK_BOX_SELECT, ButtonLogic::EVENT_CHECK_BOX_UNSELECT })
            made->addEventListener(
                event, [this, name, event = std::string(event)] { heard += name + " " + event + "\n"; });
        return made;
    }
    void touch(Touch::Phase phase, double x, double y)
    {
        device.input(Touch{ 0, phase, x, y });
        device.step();
    }
    void tap(double x, double y)
    {
        touch(Touch::Phase::Began, x, y);
        touch(Touch::Phase::Ended, x, y);
    }
};

} // namespace

TEST_F(Buttons, AreMadeByTheirNames)
{
    const Ref<Stage> stage = Config::NowGpu->stage;
    const Ref<QMovieClip> push = button("go_btn_弹动", { "按下", "face" });
    stage->addChild(push);
    ButtonLogic::formatButtonLogic(push);
    ButtonLogic::formatButtonLogic(push); // The button's layer has changed.
    const auto isSeen
        = [](const Ref<QMovieClip>& clip, const char* child) { return clip->getChildByName(child)->visible(); };
    EXPECT_FALSE(isSeen(push, "按下"));
    touch(Touch::Phase::Began, 30, 30);
    EXPECT_TRUE(isSeen(push, "按下"));
    EXPECT_FALSE(isSeen(push, "face"));
    device.step(20);
    EXPECT_NEAR(push->scaleX(), 0.8, 1e-9);
    touch(Touch::Phase::Ended, 30, 30);
    EXPECT_EQ(take(), "go_btn_弹动 EVENT_CLICK\n");
    touch(Touch::Phase::Began, 10, 10);
    touch(Touch::Phase::Ended, 90, 10);
    EXPECT_EQ(take(), "");
    push->dispose();

    const Ref<QMovieClip> box = button("_btnCB", { "选择", "默认" });
    stage->addChild(box);
    ButtonLogic::formatButtonLogic(box);
    EXPECT_TRUE(isSeen(box, "默认"));
    tap(20, 20);
    EXPECT_TRUE(ButtonLogic::getIsSelect(box));
    tap(20, 20);
    EXPECT_EQ(take(), "_btnCB EVENT_CHECK_BOX_SELECT\n_btnCB EVENT_CHECK_BOX_UNSELECT\n");
    box->dispose();

    const Ref<Sprite> group = make<Sprite>();
    group->name = "_btnGroup";
    for (const char* name : { "one", "two" }) {
        const Ref<QMovieClip> member = button(name, { "选择" });
        member->x(name[0] == 'o' ? 0 : 50);
        group->addChild(member);
    }
    stage->addChild(group);
    ButtonLogic::formatButtonLogic(group);
    EXPECT_EQ(ButtonLogic::getCurrSelect(group)->name, "two");
    tap(60, 10);
    tap(20, 20);
    EXPECT_EQ(ButtonLogic::getCurrSelect(group)->name, "one");
    EXPECT_EQ(take(), "one EVENT_RADIO_BUTTON_SELECT\n");
}

TEST_F(Fairground, IsPlayedLikeAClipOfAnAtlasLibrary)
{
    const Ref<SwfSprite> clip = manager->getMcFromSwf("fairground", "any");
    auto* adapter = dynamic_cast<MyQMovieClip*>(clip.get());
    ASSERT_TRUE(adapter);
    EXPECT_EQ(adapter->totalFrames(), 6);
    adapter->gotoAndStopLable("run");
    EXPECT_EQ(adapter->currentFrame(), 0);
    EXPECT_EQ(adapter->totalFrames(), 3);
    adapter->gotoAndStop(1);
    EXPECT_EQ(adapter->qGameMc->currentFrame(), 3);
    adapter->destroyF();
}
