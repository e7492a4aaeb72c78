#include "assets/atlas/Swf.h"

#include "device/deflate.h"
#include "device/hand/hand_device.h"
#include "display/stage.h"
#include "object/statics.h"

#include <gtest/gtest.h>

namespace {

// A library from a document in JSON. Its pictures are 10 by 10 squares.
struct AtlasLibrary : testing::Test {
    AtlasLibrary()
    {
        display->construct(nullptr, { 0, 0, 1136, 640 }, 1136, 640);
        display->start();
        Swf::init(display->stage);
        SwfMovieClip::FPS_default = 30;
        SwfMovieClip::TimeFrame = 1000.0 / 30;
    }
    ~AtlasLibrary() override
    {
        for (const Ref<Swf>& library : libraries)
            library->dispose(true);
        display->dispose();
        Statics::reset(Lifetime::Run);
    }

    Ref<Swf> read(
        const std::string& document, std::initializer_list<const char*> pictures = { "img_a", "img_b", "s9_a" })
    {
        const Ref<AssetStore> store = make<AssetStore>();
        for (const char* name : pictures)
            store->addTexture(name, Texture::fromColor(10, 10));
        return read(make<Bytes>(deflate(document)), store);
    }
    Ref<Swf> read(const Ref<Bytes>& document, const Ref<AssetStore>& store)
    {
        make<Swf>(document, store, [&](const Ref<Swf>& made) { libraries.push_back(made); });
        return libraries.back();
    }

    HandDevice device;
    Ref<GpuDisplay> display = Ref<GpuDisplay>::allocate();
    std::vector<Ref<Swf>> libraries;
};

std::string names(const Container& container)
{
    std::string all;
    for (const Ref<DisplayObject>& child : container.children())
        all += child->name.string() + " ";
    return all;
}

constexpr const char* place = R"("x":1,"y":2,"sx":1,"sy":1,"skewx":0,"skewy":0,"alpha":1)";

std::string child(
    const std::string& type, const std::string& url, const std::string& name, const std::string& more = "")
{
    return "{\"type\":\"" + type + "\",\"url\":\"" + url + "\",\"name\":\"" + name + "\"," + place + more + "}";
}

} // namespace

TEST_F(AtlasLibrary, BuildsSpritesFromTheirRecords)
{
    const Ref<Swf> library = read(
        R"({"img":{"img_a":[4,6],"img_b":[{"k":1},1,2]},"s9":{"s9_a":[2,2,6,6]},"text":{"t":1},
        "spr":{"spr_inner":[],"spr_all":[{"鼠标区域":{"形状":"圆","半径":40}},)"
        + child("img", "img_a", "a") + ",[1],{\"type\":\"comp\"}," + child("s9", "s9_a", "nine", ",\"w\":50,\"h\":30")
        + "," + child("text", "t", "words", R"(,"w":60.9,"h":20,"text":"好","size":18,"color":0,"align":"左")") + ","
        + child("img", "img_missing", "gone") + "," + child("spr", "spr_inner", "inner") + "]}}");
    const Ref<SwfSprite> sprite = library->createSprite("spr_all");
    EXPECT_EQ(names(*sprite), "a nine words inner ");
    EXPECT_EQ(sprite->getChildByName("a")->pivotX(), 4);
    EXPECT_EQ(sprite->getChildByName("nine")->width(), 50);
    const Ref<TextField> words = sprite->getTextField("words");
    EXPECT_EQ(words->width(), 60);
    EXPECT_EQ(words->format().size, 18);
    EXPECT_EQ(words->format().align, TextFormat::Align::Left);
    EXPECT_FALSE(sprite->touchable());
    EXPECT_FALSE(sprite->getMovie("inner"));
    EXPECT_EQ(library->createImage("img_b")->metaData["k"], 1);
    EXPECT_TRUE(dynamic_cast<SwfTextfield*>(library->createDisplayObject("t").get()));
    EXPECT_FALSE(library->createSprite("no such"));
    EXPECT_TRUE(library->hasS9Image("s9_a"));

    sprite->touchable(true);
    for (const auto& [point, hits] :
        { std::pair{ Point{ 20, 59 }, true }, { { 20, 60 }, false }, { { -19, 20 }, true } })
        EXPECT_EQ(sprite->hitTest(point) == sprite.get(), hits) << point.x << " " << point.y;

    library->dispose(true);
    EXPECT_FALSE(library->createSprite("spr_all"));
    EXPECT_FALSE(library->hasSprite("spr_all"));
}

TEST_F(AtlasLibrary, SurvivesASymbolThatHoldsItself)
{
    const Ref<Swf> library = read(R"({"spr":{"spr_a":[)" + child("spr", "spr_a", "again") + "]}}");
    EXPECT_THROW(library->createSprite("spr_a"), Error);
}

TEST_F(AtlasLibrary, BoundsThePoolsOfAClip)
{
    const Ref<Swf> library = read(R"({"mc":{"mc_a":{"frames":[[]],"labels":[],"objCount":{"text":["text",2e9]}}}})");
    EXPECT_EQ(library->createMovieClip("mc_a")->_displayObjects["text"].to<List*>()->length(), 10000);
}

TEST_F(AtlasLibrary, SetsUpMasksAndAreasFromMetadata)
{
    const Ref<Swf> library
        = read(R"({"img":{"img_a":[0,0],"img_b":[0,0]},"spr":{"spr":[{"鼠标区域":{"x0":0,"x1":70,"y0":0,"y1":70},
        "遮罩":{"a":"mask","#Index#9":"mask"}},)"
            + child("img", "img_a", "a") + "," + child("img", "img_b", "mask") + "]}}");
    const Ref<SwfSprite> sprite = library->createSprite("spr");
    EXPECT_EQ(names(*sprite), "a ");
    ASSERT_TRUE(sprite->getChildByName("a")->mask());
    EXPECT_EQ(sprite->getChildByName("a")->mask()->x(), 0) << "relative to what it masks";
    sprite->touchable(true);
    EXPECT_TRUE(sprite->hitTest({ 70, 70 }));
    EXPECT_FALSE(sprite->hitTest({ 70.5, 0 }));
    sprite->metaData["鼠标区域"].set("x1", 80);
    EXPECT_TRUE(sprite->hitTest({ 75, 0 }));
}

struct Clips : AtlasLibrary {
    // Frames 0 to 4: a, b, (as before), a b, a. The label "end" covers the last two.
    Ref<SwfMovieClip> clip(const std::string& more = "", int instances = 1)
    {
        const std::string a = child("img", "img_a", "a", ",\"index\":0"),
                          b = child("img", "img_b", "b", ",\"index\":0");
        library = read(R"({"img":{"img_a":[0,0],"img_b":[0,0]},"mc":{"mc":{"frames":[[)" + a + "],[" + b + "],[],[" + a
            + "," + b + "],[" + a + R"(]],"labels":[["begin",0,2],["end",3,4]],"重复":{"2":1},"frameEvents":{"3":"hit"},
            "objCount":{"img_a":["img",)"
            + std::to_string(instances) + R"(],"img_b":["img",0]})" + more + "}}}");
        const Ref<SwfMovieClip> clip = library->createMovieClip("mc");
        display->stage->addChild(clip);
        return clip;
    }
    Ref<Swf> library;
};

TEST_F(Clips, PlayOnceAndTellThatTheyAreDone)
{
    const Ref<SwfMovieClip> mc = clip();
    std::string heard;
    mc->completeFunction = [&](const Ref<SwfMovieClip>& done) { heard += done == mc ? "done" : "?"; };
    mc->eventFunction = [&](const Text& event) { heard += event.string() + " "; };
    std::string shown = names(*mc) + "| ";
    for (int frame = 0; frame < 6; ++frame) {
        display->frame(1.0 / 30);
        shown += names(*mc) + "| ";
    }
    EXPECT_EQ(shown, "a | b | b | a b | a | a | a | ") << "a repeated frame keeps the children";
    EXPECT_EQ(heard, "hit done");
    EXPECT_FALSE(mc->isPlay());
    mc->play();
    display->frame(1.0 / 30);
    EXPECT_EQ(mc->currentFrame(), 1);
}

TEST_F(Clips, JumpToNumbersAndLabels)
{
    const Ref<SwfMovieClip> mc = clip(",\"loop\":true");
    struct Case {
        Value frame;
        int current;
        const char* shown;
        int after; // The frame one later, when played.
    };
    for (const auto& [frame, current, shown, after] : { Case{ 2, 2, "b ", 3 }, { -5, 0, "a ", 1 }, { 5, 5, "a ", 5 },
             { "end", 3, "a b ", 4 }, { "nowhere", 4, "a ", 4 }, { 1.5, 4, "a ", 4 } }) {
        mc->gotoAndStop(frame);
        EXPECT_EQ(mc->currentFrame(), current) << frame.toText().string();
        EXPECT_EQ(names(*mc), shown) << frame.toText().string();
        if (current == 5)
            continue;
        mc->gotoAndPlay(frame);
        display->frame(1.0 / 30);
        EXPECT_EQ(mc->currentFrame(), after) << frame.toText().string();
    }
    for (const int expected : { 3, 4, 3 }) { // The label's frames go round and round.
        display->frame(1.0 / 30);
        EXPECT_EQ(mc->currentFrame(), expected);
    }
    mc->fps(15);
    display->frame(1.0 / 30);
    EXPECT_EQ(mc->currentFrame(), 3);
    display->frame(1.0 / 30);
    EXPECT_EQ(mc->currentFrame(), 4);
}

TEST_F(Clips, TakeWhatStandsInTheirPools)
{
    const Ref<SwfMovieClip> mc = clip();
    const Ref<Sprite> wrapper = make<Sprite>();
    mc->_displayObjects["img_a"].set(0, wrapper);
    mc->gotoAndStop(3);
    EXPECT_TRUE(wrapper->parent() == mc);
    EXPECT_TRUE(mc->getChildByName_onFrame("a", 4) == wrapper);
    mc->removeChildFromAllFrame("b");
    mc->gotoAndStop(3);
    EXPECT_EQ(names(*mc), "a ");
    mc->removeChildF("a");
    mc->gotoAndStop(0);
    EXPECT_EQ(names(*mc), "");
}

TEST_F(Clips, EndWhenTheyPlayOutOfSightForLong)
{
    const Ref<SwfMovieClip> mc = clip(",\"loop\":true");
    mc->removeFromParent();
    for (int frame = 0; frame < 90; ++frame)
        display->frame(1.0 / 30);
    EXPECT_TRUE(mc->isPlay());
    display->frame(1.0 / 30);
    EXPECT_FALSE(mc->isPlay());
    EXPECT_EQ(names(*mc), "");
}

TEST_F(Clips, CanRemoveEachOtherDuringAPass)
{
    const Ref<SwfMovieClip> first = clip(",\"loop\":true");
    const Ref<SwfMovieClip> second = library->createMovieClip("mc");
    first->frameFunction = [&] { second->dispose(); };
    display->frame(1.0 / 30);
    display->frame(1.0 / 30);
    EXPECT_EQ(first->currentFrame(), 2);
    EXPECT_EQ(second->currentFrame(), 0);
}

TEST_F(AtlasLibrary, ReadsThePackage)
{
    const Ref<AssetStore> store = make<AssetStore>();
    for (const char* ending : { ".bytes", ".xml", ".png" })
        store->enqueue(std::string("assets/SWF_Default/SWF_Default") + ending);
    std::string errors;
    Ref<Swf> library;
    store->loadQueue([&] { library = read(store->getByteArray("SWF_Default"), store); }, nullptr,
        [&](const Text& error) { errors += error.string(); });
    device.step(2);
    EXPECT_EQ(errors, "");
    ASSERT_TRUE(library);
    const Ref<SwfSprite> dialog = library->createSprite("spr_AlertWin");
    ASSERT_TRUE(dialog);
    EXPECT_EQ(dialog->getMovie("b1")->getTextField("tx_name")->text(), "确定");
}
