#include "device/finger.h"
#include "engine/book/QBookMovieClip.h"
#include "engine/fairground.h"

namespace {

struct ClipBooks : Fairground {
    ClipBooks()
    {
        add("spread",
            R"({"totalFrame":1,"frameTime":33,"layers":[[{"libName":"pennant","mcName":"left","x":0,"y":0,"cx":-3}],
            [{"libName":"flag","mcName":"right","x":10,"y":0}]]})");
        add("case", R"({"totalFrame":1,"frameTime":33,"layers":[[{"libName":"tales","mcName":"qbook","x":5,"y":0}]]})");
    }
    // The book of a clip with these layers.
    Ref<QBookMovieClip> open(const std::string& layers, const std::string& more = "")
    {
        add("tales", (R"({"totalFrame":3,"frameTime":50,"layers":[)" + layers + "]" + more + "}").c_str());
        const Ref<QMovieClip> outer = clip("case");
        outer->gotoAndPlay(0);
        outer->touchable(true);
        return dynamic_cast<QBookMovieClip*>(outer->getChildAt(0).get());
    }
    static std::string names(const Ref<List>& faces)
    {
        std::string all;
        for (const Value& face : faces->items)
            all += std::string(face.object()->objectClass().name) + ":" + face["name"].text().string() + " ";
        return all;
    }
};

constexpr const char* spread = R"([{"libName":"spread","x":0,"y":0,"frameNum":2}])";

} // namespace

TEST_F(ClipBooks, AreMadeOfSpreadsAndPictures)
{
    const Ref<QBookMovieClip> book = open(std::string(R"([{"libName":"banner","mcName":"map","x":0,"y":0,"frameNum":2}],
        [{"libName":"left","mcName":"plate","x":0,"y":0,"a":2,"frameNum":2}],)")
        + spread);
    EXPECT_EQ(names(book->getPages()),
        "QImage:left QMovieClip:right QImage:left QImage:right Excerpt:left Excerpt:right "
        "Sprite: ");
    EXPECT_EQ(book->getPages()->at(2)["width"], 10) << "half of a picture that is shown twice as wide";
    device.step(20);
    EXPECT_EQ(book->numChildren(), 1) << "the clip does not take its pages back";
    const Ref<QMovieClip> flag = book->getPages()->at(1).as<QMovieClip>();
    const int frame = flag->currFrame;
    device.step(1);
    EXPECT_NE(flag->currFrame, frame) << "an open page moves";
    book->next();
    device.step(30);
    EXPECT_EQ(book->currPage(), 2);
    EXPECT_FALSE(flag->isPlay()) << "and stands still when it is turned";
    book->parent()->removeFromParent(true);
    EXPECT_EQ(classOf<QFlipBookMoviClip>().live, 1) << "the test holds it";
}

TEST_F(ClipBooks, HearTheirButtons)
{
    const Ref<QBookMovieClip> book = open(std::string(spread) + "," + spread
            + R"(,[{"libName":"left","mcName":"prev","x":0,"y":0,"a":0.4,"d":0.4,"frameNum":2}],
        [{"libName":"left","mcName":"下一页","x":15,"y":0,"a":0.4,"d":0.4,"frameNum":2}])",
        R"(,"areaObject":{"0":[{"id":"a","x":10,"y":0,"w":10,"h":10}]})");
    std::string told;
    for (const char* event : { QFlipBook::EVENT_PAGE_CLICK, QFlipBook::EVENT_PAGE_MOVIE_START })
        book->addEventListener(event, [&, event] { told += std::string(event) + " "; });
    Finger finger(device);
    finger.play("p22,2 u");
    device.step(20);
    EXPECT_EQ(told, "EVENT_PAGE_MOVIE_START EVENT_PAGE_CLICK ");
    EXPECT_EQ(book->currPage(), 2);
    finger.play("p7,2 u");
    device.step(20);
    EXPECT_EQ(book->currPage(), 2) << "no touch begins outside the areas";
}

TEST_F(ClipBooks, WithoutPagesAreClips)
{
    const Ref<QBookMovieClip> book = open(R"([{"libName":"flag","x":0,"y":0,"frameNum":2}])");
    book->next();
    EXPECT_FALSE(book->zfm || book->getPages() || book->addPaper(make<Quad>(), make<Quad>()));
    EXPECT_EQ(book->numChildren(), 1);
}
