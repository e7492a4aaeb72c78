// Clips in clips, and what their layers keep from frame to frame.

#include "engine/base/MessageChannel.h"
#include "engine/base/Util.h"
#include "engine/fairground.h"
#include "engine/movie/ExecQScript.h"
#include "engine/book/QBookMovieClip.h"
#include "engine/movie/QPDParticleSystem.h"

namespace {

struct Nested : Fairground {
    static Ref<QMovieClip> in(const Ref<QMovieClip>& clip, int index = 0)
    {
        return dynamic_cast<QMovieClip*>(clip->getChildAt(index).get());
    }
};

} // namespace

TEST_F(Nested, ClipsOfAnotherSpeedPlayAndStopWithTheOutermost)
{
    add("slow", R"({"totalFrame":9,"frameTime":50,"layers":[[{"libName":"pennant","x":0,"y":0,"frameNum":8}]]})");
    add("inner", R"({"totalFrame":9,"frameTime":33,"layers":[[{"libName":"slow","x":0,"y":0,"frameNum":8}]]})");
    add("outer", R"({"totalFrame":9,"frameTime":33,"layers":[[{"libName":"inner","x":0,"y":0,"frameNum":8}]]})");
    const Ref<QMovieClip> outer = clip("outer");
    outer->gotoAndPlay(0);
    const Ref<QMovieClip> inner = in(outer), slow = in(inner);
    device.step(4);
    EXPECT_EQ(inner->currFrame, 4) << "it follows";
    EXPECT_EQ(slow->currFrame, 2) << "every other frame of the display";
    outer->stop();
    device.step(4);
    EXPECT_EQ(slow->currFrame, 2);
    outer->play();
    device.step(4);
    EXPECT_EQ(slow->currFrame, 4);
    inner->timeScale(0.5);
    device.step(4);
    EXPECT_EQ(inner->currFrame, 1) << "with a speed of its own it goes on by itself";
}

TEST_F(Nested, WhatOnlyMovesIsAnnouncedOnce)
{
    add("fall", R"({"totalFrame":4,"frameTime":33,"layers":[
        [{"libName":"gift","mcName":"道具_gift","x":0,"y":0,"my":-5,"frameNum":3}]]})");
    const Ref<QMovieClip> fall = clip("fall");
    fall->play();
    device.step(4);
    EXPECT_EQ(take(), "mcProp \"道具_gift\"\nframe 0\nframe 1\nframe 2\nframe 3\n");
}

TEST_F(Nested, OpaquePicturesAreBlendedWhileTheyFade)
{
    library.set("jpgGroup", record({ { "pennant", true } }));
    add("fade",
        R"({"totalFrame":3,"frameTime":33,"layers":[[{"libName":"pennant","x":0,"y":0,"mal":0.25,"frameNum":2}]]})");
    const Ref<QMovieClip> fade = clip("fade");
    fade->gotoAndStop(0);
    EXPECT_EQ(fade->getChildAt(0)->blendMode(), "none");
    fade->gotoAndStop(2);
    EXPECT_EQ(fade->getChildAt(0)->alpha(), 0.5);
    EXPECT_EQ(fade->getChildAt(0)->blendMode(), "auto");
}

TEST_F(Nested, ElementsStayWhereSomebodyHasPutThem)
{
    const Ref<QMovieClip> flag = clip("flag");
    flag->gotoAndPlay(0);
    const Ref<DisplayObject> cloth = flag->getChildByName("cloth");
    cloth->x(40);
    cloth->color(0xFF0000);
    flag->gotoAndPlay(0); // The flag builds its layers anew.
    EXPECT_EQ(cloth->x(), 40);
    EXPECT_EQ(cloth->color(), 0xFF0000u);
    flag->scaleLinkDisplay("pennant", 2, 0);
    for (int round = 0; round < 3; ++round)
        flag->gotoAndPlay(0);
    EXPECT_EQ(cloth->width(), 20) << "twice as large, however often it was built";
    flag->gotoAndPlay(1);
    EXPECT_EQ(cloth->x(), 0) << "the animation moves it on";
    EXPECT_EQ(cloth->width(), 20);
}

TEST_F(Nested, EffectsLieAboveElementsThatComeLater)
{
    add("show", R"({"totalFrame":2,"frameTime":33,"effects":{"0":[{"mcName":"flag","p":{}}]},"layers":[
        [{"libName":"pennant","x":0,"y":0,"frameNum":1}],[{"frameNum":0},{"libName":"left","x":0,"y":0,"frameNum":0}]]})");
    const Ref<QMovieClip> show = clip("show");
    show->gotoAndStop(0);
    const Ref<DisplayObject> effect = show->getChildAt(1);
    show->gotoAndStop(1);
    ASSERT_EQ(show->numChildren(), 3);
    EXPECT_EQ(show->getChildAt(2), effect);
}

TEST_F(Nested, WhatAStoppedClipHoldsGoesOnWithIt)
{
    add("show", R"({"totalFrame":9,"frameTime":33,"effects":{"0":[{"mcName":"flag","p":{}}]},"layers":[
        [{"libName":"flag","mcName":"own","x":0,"y":0,"frameNum":8}]]})");
    const Ref<QMovieClip> show = clip("show");
    show->gotoAndPlay(0);
    in(show)->gotoAndPlay(0);
    show->stop();
    device.step(4);
    ASSERT_EQ(show->numChildren(), 2);
    show->play();
    device.step(4);
    EXPECT_EQ(show->numChildren(), 1) << "the effect has come to its end";
    EXPECT_EQ(in(show)->currFrame, 1);
    in(show)->stop();
    show->stop();
    show->play();
    device.step(1);
    EXPECT_EQ(in(show)->currFrame, 1) << "its owner has stopped it";
}

TEST_F(Nested, DialsOfTurnedPicturesStandWhereThePicturesDo)
{
    add("turned", R"({"totalFrame":3,"frameTime":33,"layers":[
        [{"libName":"pennant","x":30,"y":20,"a":0,"b":1,"c":-1,"d":0,"cx":-4,"cy":-2,"mx":-5,"frameNum":2}],
        [{"libName":"pennant","mcName":"圆形遮罩","x":30,"y":20,"a":0,"b":1,"c":-1,"d":0,"cx":-4,"cy":-2,"mx":-5,"frameNum":2}]]})");
    const Ref<QMovieClip> turned = clip("turned");
    for (int frame = 0; frame < 3; ++frame) {
        turned->gotoAndStop(frame);
        EXPECT_EQ(turned->getChildAt(0)->getBounds(nullptr), turned->getChildAt(1)->getBounds(nullptr)) << frame;
    }
}

TEST_F(Nested, ElementsKeepTheOrderOfTheirLayers)
{
    add("stack", R"({"totalFrame":2,"frameTime":33,"layers":[
        [{"frameNum":0},{"libName":"left","mcName":"low","x":0,"y":0,"frameNum":0}],
        [{"libName":"right","mcName":"high","x":0,"y":0,"frameNum":1}],
        [{"libName":"pennant","mcName":"turning","x":0,"y":0,"rotationY":1,"frameNum":0},{"frameNum":0}]]})");
    const Ref<QMovieClip> stack = clip("stack");
    stack->gotoAndStop(0);
    stack->gotoAndStop(1);
    std::string order;
    for (const Ref<DisplayObject>& child : stack->children())
        order += child->name.string() + " ";
    EXPECT_EQ(order, "low high ");
}

TEST_F(Nested, BoundEmittersFollowTheClipFromOutside)
{
    add("torch", R"({"totalFrame":2,"frameTime":33,"layers":[
        [{"libName":"spark","mcName":"绑定粒子_sparks","x":5,"y":6,"frameNum":0},{"frameNum":0}]]})");
    const Ref<QMovieClip> torch = clip("torch");
    torch->x(100);
    torch->gotoAndStop(0);
    const Ref<DisplayObject> emitter = torch->getBindDisplay("绑定粒子_sparks");
    ASSERT_TRUE(emitter);
    EXPECT_EQ(emitter->parent(), torch->parent());
    EXPECT_EQ(emitter->x(), 105);
    torch->x(150);
    EXPECT_EQ(emitter->x(), 155);
    torch->dispose();
    EXPECT_EQ(classOf<QPDParticleSystem>().live, 1) << "the test holds it";
    EXPECT_FALSE(emitter->parent());
}

TEST_F(Nested, ListenersHearTheWholeFrameThoughOneStopsTheClip)
{
    const Ref<QMovieClip> root = clip();
    root->gotoAndPlay(0);
    take();
    root->addEventListener(QMovieClip::EVENT_AREA, [&] { root->stop(); });
    device.step(3);
    EXPECT_EQ(frames(), "1 ");
    EXPECT_EQ(root->ecq ? 1 : 0, 1) << "its script ran, too";
}

TEST_F(Nested, ALabelHasItsSpeedWhenItIsTold)
{
    const Ref<QMovieClip> root = clip();
    std::string speeds;
    root->addEventListener(
        QMovieClip::EVENT_GOTOANDPLAYLABEL, [&] { speeds += Value(root->realTimeScale).toText().string() + " "; });
    root->gotoAndPlayLabel("run");
    root->gotoAndPlayLabel("once");
    EXPECT_EQ(speeds, "2 2 ") << "one without a speed takes the usual one afterwards";
    EXPECT_EQ(root->realTimeScale, 1);
}

TEST_F(Nested, ASingleFrameRunsItsScriptBeforeItsClipsGoOn)
{
    add("still", R"({"totalFrame":1,"frameTime":33,"layers":[[{"libName":"flag","mcName":"inner","x":0,"y":0}]],
        "scriptObj2":{"0":"function onFrame() { qobj.seen = qmc.getChildAt(0).currFrame; }"}})");
    const Ref<QMovieClip> still = clip("still");
    still->isAutoStop = false;
    still->gotoAndPlay(0);
    device.step(2);
    EXPECT_EQ(in(still)->currFrame, 2);
    EXPECT_EQ(still->ecq->vobj->get("seen"), 1);
}

TEST_F(Nested, ANameThatTheLibraryLacksLeavesTheClipEmpty)
{
    const Ref<QMovieClip> root = clip();
    root->gotoAndPlay(0);
    root->setMovieObject(nullptr);
    EXPECT_FALSE(root->mcObj.isAbsent()) << "no library, no change";
    root->setMovieObject(library, "nowhere");
    take();
    device.step(3);
    EXPECT_EQ(take(), "");
    EXPECT_TRUE(root->mcObj.isAbsent());
}

TEST_F(Nested, BooksAreClipsOfTheirOwnKind)
{
    add("shelf",
        R"({"totalFrame":1,"frameTime":33,"layers":[[{"libName":"flag","mcName":"qbook_tales","x":0,"y":0}]]})");
    const Ref<QMovieClip> shelf = clip("shelf");
    shelf->gotoAndStop(0);
    const auto* book = dynamic_cast<QBookMovieClip*>(shelf->getChildAt(0).get());
    ASSERT_TRUE(book);
    EXPECT_EQ(book->numChildren(), 1);
}

namespace {

// A worker holds the library: its clips are there by name only.
struct Worker : Nested {
    Worker()
    {
        const Function nothing = [](const Value&) {};
        Util::createWorker = [=](const Value&) {
            return record({ { "setSharedProperty", nothing }, { "start", nothing } });
        };
        Util::setWorkerByteArray(make<Bytes>("program"));
        Util::mainToWorker.to<Ref<MessageChannel>>()->addEventListener(
            MessageChannel::CHANNEL_MESSAGE, [this](const Ref<Event>& event) { asked.push_back(event->data); });
        far = record({ { "tid", 7 }, { "ts", library["ts"] },
            { "mcObjs", parseJson(R"({"flag":{"init":true},"mast":{"totalFrame":2,"frameTime":33,"layers":[
                [{"libName":"flag","x":4,"y":0,"a":2,"d":2,"frameNum":1}],[{"libName":"left","x":0,"y":0,"frameNum":1}]]}})") } });
    }
    // What it was asked for, and its answer.
    std::string answer(const char* object)
    {
        if (asked.empty())
            return "nothing";
        const Value request = std::exchange(asked, {}).back(), id = request["id"];
        request.as<Map>()->remove("id");
        Util::workerToMain.to<Ref<MessageChannel>>()->send(record({ { "id", id }, { "libObj", parseJson(object) } }));
        return writeJson(request);
    }

    static constexpr const char* flag
        = R"({"totalFrame":3,"frameTime":33,"isParse":true,"frameLabels":{"up":{"begin":1}}})";
    static constexpr const char* frame
        = R"({"frame":[{"libName":"pennant","matrix":{"a":1,"b":0,"c":0,"d":1,"tx":3,"ty":0}}]})";
    std::vector<Value> asked;
    Value far;
};

} // namespace

TEST_F(Worker, GivesAClipItsRecordAndItsFrames)
{
    const Ref<QMovieClip> clip = make<QMovieClip>(far, "flag");
    int told = 0;
    clip->addEventListener(QMovieClip::EVENT_MC_INIT, [&] { ++told; });
    clip->timeScale(0.5);
    EXPECT_TRUE(clip->gotoAndPlayLabel("up").isAbsent());
    EXPECT_EQ(answer(flag), R"({"tid":7,"type":"mcObj","mcName":"flag"})");
    EXPECT_TRUE(clip->isGetWorkering);
    EXPECT_EQ(answer(frame), R"({"tid":7,"type":"frameContent","mcName":"flag","currFrame":0})");
    EXPECT_EQ(answer(frame), R"({"tid":7,"type":"frameContent","mcName":"flag","currFrame":1})") << "the label";
    EXPECT_EQ(clip->numChildren(), 1);
    EXPECT_EQ(clip->currFrame, 1);
    EXPECT_EQ(clip->frameTime, 66);
    EXPECT_EQ(told, 1);

    std::string heard;
    const auto note = [&](const Value& content, const Value& more) {
        heard += writeJson(list({ content["fmo"], more }));
    };
    clip->getFrameObject(1, Function(note), list({ "known" }));
    clip->getFrameMoveObj(2, Function([&](const Value& move, const Value& more) {
        heard += writeJson(list({ move, more }));
    }),
        list({ "asked" }));
    EXPECT_EQ(heard, R"([null,"known"])");
    answer(R"({"fmo":{"x":2,"y":3}})");
    EXPECT_EQ(heard, R"([null,"known"][{"x":2,"y":3},"asked"])");
    clip->dispose();
}

TEST_F(Worker, LetsAFrameWaitForItsNestedClips)
{
    const Ref<QMovieClip> mast = make<QMovieClip>(far, "mast");
    EXPECT_EQ(mast->numChildren(), 1);
    mast->gotoAndStop(1); // The jump is heard afterwards.
    answer(flag);
    EXPECT_EQ(mast->numChildren(), 1);
    answer(frame);
    EXPECT_EQ(mast->numChildren(), 2);
    EXPECT_EQ(mast->currFrame, 1);
    EXPECT_EQ(mast->getChildAt(0)->scaleX(), 2) << "as its parent places it";
    mast->dispose();

    far["mcObjs"].set("flag", record({ { "init", true } }));
    const Ref<QMovieClip> other = make<QMovieClip>(far, "mast");
    answer("null");
    EXPECT_EQ(other->numChildren(), 2) << "there is no such clip, and it goes on";
    other->dispose();

    Util::mainToWorker = nullptr; // A library that only says so.
    EXPECT_TRUE(make<QMovieClip>(far, "flag")->mcObj.isAbsent());
}
