#include "ui/widgets.h"

#include "display/expect_picture.h"
#include "display/renderer.h"
#include "ui/Effect/MyEffect_DropItem.h"
#include "ui/Effect/MyViewEffect.h"
#include "ui/Tools/ProgressBar.h"
#include "ui/Tools/Tool_Filters.h"
#include "warnings.h"

TEST(Drops, HopAndSettle)
{
    const Ref<Quad> coin = make<Quad>(10, 10);
    coin->x(100.7);
    coin->y(50);
    const Ref<MyEffect_DropItem> drop = make<MyEffect_DropItem>();
    drop->initialize(10, 30);
    EXPECT_EQ(drop->endOffsetX(), 42);
    drop->initialize(10, 30, 0.5, 0.4);
    drop->setTarget(coin);
    EXPECT_EQ(drop->endOffsetX(), 34);
    for (const auto& [x, height] :
        { std::pair{ 0, 0 }, { 10, 30 }, { 20, 0 }, { 25, 18 }, { 30, 0 }, { 32, 10 }, { 34, 0 }, { 50, 0 } }) {
        drop->x(x);
        EXPECT_NEAR(coin->y(), 50 - height, 1e-9) << x;
        EXPECT_EQ(coin->x(), 100 + x);
    }
    drop->initialize(-10, 30, 0.5, 0.4);
    drop->x(-10);
    EXPECT_NEAR(coin->y(), 80, 1e-9) << "to the left it hangs below the line";
    drop->initialize(0, 30);
    drop->x(0);
    EXPECT_EQ(coin->y(), 50) << "without a width it stays on the ground";
}

namespace {

struct Effects : Widgets {
    Effects()
    {
        for (const char* name : { "a", "b" }) {
            const Ref<DisplayObject> child = view->addChild(make<Quad>(10, 10));
            child->name = name;
            child->x(100);
        }
        a = view->getChildByName("a");
        root->LayerView->addChild(view);
        read(R"({"img":{"img_box":[0,0]},"mc":{"mc_in":{"frames":[[)" + child("img_box", "box") + R"(],[],[]],
            "labels":[],"objCount":{"img_box":["img",1]}}}})");
    }
    Ref<MyViewEffect> run(const Value& settings, bool isOpening = true)
    {
        return make<MyViewEffect>(view, note("end"), settings, isOpening);
    }
    Ref<Sprite> view = make<Sprite>();
    Ref<DisplayObject> a;
};

Value settings(Pairs entries) { return record(entries); }

} // namespace

TEST_F(Effects, BringChildrenIn)
{
    expectWarning("入场动画中gone不存在");
    const Ref<DisplayObject> b = view->getChildByName("b");
    run(settings({ { "a", record({ { "x", 500 }, { "alpha", 0 }, { "缓动", "easeOut" } }) },
        { "b",
            record({ { "scale", 2 }, { "startTime", 0.3 },
                { "startWaite", record({ { "visible", false }, { "y", 7 } }) } }) },
        { "gone", record() } }));
    EXPECT_EQ(log, "入场动画中gone不存在\n");
    EXPECT_EQ(a->x(), 600);
    EXPECT_EQ(a->alpha(), 0);
    EXPECT_FALSE(b->visible());
    EXPECT_EQ(b->y(), 7);
    device.step(10);
    EXPECT_TRUE(b->visible());
    EXPECT_EQ(b->y(), 0);
    EXPECT_GT(b->scale(), 1);
    device.step(8);
    EXPECT_EQ(a->x(), 100);
    EXPECT_EQ(a->alpha(), 1);
    EXPECT_EQ(take(), "") << "the other one still moves";
    device.step(10);
    EXPECT_EQ(b->scale(), 1);
    EXPECT_EQ(take(), "end ");

    run(nullptr);
    run(settings({ { "gone", record() } }));
    EXPECT_EQ(take(), "end end ") << "nothing to move";
}

TEST_F(Effects, TakeChildrenOutAndPlayClips)
{
    expectWarning("没有找到a的入场动画");
    expectWarning("MyViewEffect");
    run(settings(
            { { "a", record({ { "x", -50 }, { "time", 0.1 }, { "startWaite", record({ { "visible", false } }) } }) } }),
        false);
    EXPECT_EQ(a->x(), 100);
    device.step(5);
    EXPECT_EQ(a->x(), 50);
    EXPECT_FALSE(a->visible());
    EXPECT_EQ(take(), "end ");

    const Value clip = record({ { "mc", "mc_in" }, { "swf", "SWF_Test" } });
    for (const bool isOpening : { true, false }) {
        a->visible(true);
        run(settings({ { "a", clip } }), isOpening);
        EXPECT_FALSE(a->visible());
        EXPECT_EQ(view->numChildren(), 3);
        device.step(2);
        EXPECT_EQ(take(), "");
        device.step(2);
        EXPECT_EQ(take(), "end ");
        EXPECT_TRUE(a->visible());
        EXPECT_EQ(view->numChildren(), 2);
    }
    log.clear();
    run(settings({ { "a", record({ { "mc", "mc_no" }, { "swf", "SWF_Test" } }) }, { "b", clip } }));
    EXPECT_EQ(log, "没有找到a的入场动画：mc_no\n");
    EXPECT_EQ(take(), "") << "the other one plays";
    device.step(5);
    EXPECT_EQ(take(), "end ");

    run(settings({ { "a", record({ { "x", 5 } }) } }))->destroyF();
    EXPECT_EQ(take(), "end ");
    device.step(20);
    EXPECT_EQ(take(), "");
    EXPECT_EQ(a->x(), 50) << "it arrived all the same";
}

namespace {

struct Bars : Widgets {
    Bars() : Widgets({ .width = 240, .height = 80, .hasGpu = true }) { }

    // A disc on a square, so that its outline shows.
    static Ref<Texture> disc()
    {
        const Ref<Bitmap> bitmap = make<Bitmap>(32, 32);
        for (int y = 0; y < 32; ++y)
            for (int x = 0; x < 32; ++x)
                if (std::hypot(x - 15.5, y - 15.5) < 16)
                    bitmap->pixel(x, y, y < 16 ? 0xFFE03030 : 0xFF3050E0);
        return Texture::fromBitmap(bitmap);
    }
    // A picture called 进度条 in a sprite of its own, on a plate.
    Ref<Sprite> next()
    {
        const Ref<Sprite> sprite = make<Sprite>();
        sprite->x(4 + root->LayerView->numChildren() * 40);
        sprite->y(4);
        sprite->addChild(make<Quad>(32, 32, 0x606060));
        sprite->addChild(make<Image>(disc()))->name = "进度条";
        root->LayerView->addChild(sprite);
        return sprite;
    }
};

} // namespace

TEST_F(Bars, ShowTheirRatio)
{
    std::vector<Ref<ProgressBar>> bars;
    const auto add = [&](auto init, const auto& target) {
        const Ref<ProgressBar> bar = make<ProgressBar>();
        ((*bar).*init)(target);
        bar->ratio(0.6);
        bars.push_back(bar);
    };
    add(&ProgressBar::initScaling, Ref<DisplayObject>(next()));
    add(&ProgressBar::initScalingY, Ref<DisplayObject>(next()));
    add(&ProgressBar::initQuadSection, Value(next()));
    add(&ProgressBar::initMaskSprite, Ref<Container>(next()));
    add(&ProgressBar::initMaskImage, next()->getChildByName("进度条"));
    const Ref<Sprite> faded = next();
    faded->getChildByName("进度条")->alpha(0.5);
    Tool_Filters::addLayerAlpha(faded);
    const auto second = [&](const Ref<Sprite>& sprite) {
        sprite->x(sprite->x() - 240);
        sprite->y(44);
        return sprite;
    };
    Tool_Filters::addColorFilter(second(next()), "灰度");
    Tool_Filters::addColorFilter(second(next()), "反色");
    Tool_Filters::addGlowFilter(second(next()), 0xFFFFFF, 3, 1.5, 1, true);
    Tool_Filters::addBlurFilter(second(next()), 2, 2);
    const Ref<Sprite> cleared = second(next());
    Tool_Filters::addColorFilter(cleared, "反色");
    EXPECT_FALSE(Tool_Filters::addColorFilter(cleared, "?"));
    EXPECT_TRUE(cleared->filter());
    Tool_Filters::onClearFilters(cleared);
    EXPECT_FALSE(cleared->filter());
    Config::NowGpu->viewPort({ 0, 0, 1136, 640 });
    Screen::current().draw();
    expectPicture(Renderer::current().picture(), "bars");
    for (const Ref<ProgressBar>& bar : bars)
        bar->destroyF();
}

TEST_F(Bars, KeepTheirLimits)
{
    expectWarning("initScaling参数错误");
    expectWarning("initQuadSection参数错误");
    expectWarning("initMaskNoBar参数错误");
    expectWarning("initMaskHasBar参数错误");
    const Ref<Sprite> sprite = next();
    const Ref<DisplayObject> picture = sprite->getChildByName("进度条");
    const Ref<ProgressBar> bar = make<ProgressBar>();
    bar->ratio(0.5);
    EXPECT_EQ(bar->ratio(), 0) << "there is nothing yet";
    bar->initScaling(sprite);
    EXPECT_EQ(picture->width(), 0);
    for (const auto& [written, kept] : { std::pair{ 0.25, 0.25 }, { -0.5, 0.0 }, { 1.7, 1.0 }, { double(NAN), 0.0 } }) {
        bar->ratio(written);
        EXPECT_EQ(bar->ratio(), kept);
        EXPECT_EQ(picture->width(), 32 * kept);
    }
    bar->visible(false);
    EXPECT_FALSE(picture->visible());
    bar->destroyF();
    bar->ratio(0.5);
    EXPECT_EQ(bar->ratio(), 0);
    EXPECT_FALSE(picture->parent());

    log.clear();
    const Ref<ProgressBar> none = make<ProgressBar>();
    none->initScaling(nullptr);
    none->initQuadSection(make<Sprite>());
    none->initMaskImage(nullptr);
    none->initMaskSprite(make<Sprite>());
    none->ratio(1);
    EXPECT_EQ(none->ratio(), 0);
    EXPECT_EQ(log,
        "ProgressBar:initScaling参数错误\nProgressBar:initQuadSection参数错误\n"
        "ProgressBar:initMaskNoBar参数错误\nProgressBar:initMaskHasBar参数错误\n");
}
