#include "engine/movie/QTexture.h"
#include "engine/sprites/arena.h"

namespace {

struct Shadows : Arena {
    Shadows()
    {
        const Ref<Texture> round = QTexture::fromBitmapData(make<Bitmap>(40, 20, 0xFF000000));
        world->setShadowTexture(round, QTexture::fromBitmapData(make<Bitmap>(40, 100, 0xFF000000)));
    }
    // He is 60 wide and 100 high.
    Ref<QGameSprite> figure(double x = 300)
    {
        const Ref<QGameSprite> made = sprite(R"({"totalFrame":1})", x);
        made->addChild(make<Quad>(60, 100));
        made->flushShadowImg();
        return made;
    }
    Value light(const char* json)
    {
        const Value made = parseJson(json);
        world->lightShadowV->add(made);
        return made;
    }
};

} // namespace

TEST_F(Shadows, LieOnTheFloor)
{
    const Ref<QGameSprite> figure = this->figure();
    ASSERT_TRUE(figure->shadowImg);
    EXPECT_EQ(figure->shadowImg->width(), 60);
    figure->jumpY(-80);
    figure->moveToX(350);
    EXPECT_EQ(figure->shadowImg->x(), 350);
    EXPECT_EQ(figure->shadowImg->y(), 600);
    const Ref<QImage> former = figure->shadowImg;
    figure->shadowType(-1);
    EXPECT_FALSE(figure->shadowImg || former->parent());
    figure->shadowType(1);
    ASSERT_TRUE(figure->shadowImg) << "his silhouette";
    EXPECT_EQ(figure->shadowImg->color(), 0);
    EXPECT_LT(figure->shadowImg->scaleY(), 0);
    figure->dispose();
    EXPECT_EQ(world->shadowSp->numChildren(), 0);
}

TEST_F(Shadows, AreDrawnOutByLights)
{
    const Ref<QGameSprite> figure = this->figure();
    figure->y(500);
    const Value lamp = light(R"({"x":300,"y":400,"lr":200,"o":{}})");
    figure->flushShadowPosition();
    auto* drawn = lamp["sd"][figure]["si"].as<QImage>();
    ASSERT_TRUE(drawn);
    EXPECT_NEAR(drawn->alpha(), 0.3, 0.001);
    EXPECT_NEAR(drawn->height(), 115, 0.001);
    EXPECT_NEAR(drawn->skewX(), -std::numbers::pi, 0.001);
    EXPECT_EQ(figure->shadowImg->alpha(), 0);
    figure->moveToX(460);
    EXPECT_NEAR(figure->shadowImg->alpha(), 0.77, 0.01) << "nothing appears or vanishes all at once";
    figure->visible(false);
    EXPECT_FALSE(drawn->visible());
    figure->visible(true);
    figure->moveToX(500);
    EXPECT_FALSE(drawn->parent()) << "at its very edge a lamp throws none";
    EXPECT_EQ(figure->shadowImg->alpha(), 1);
    world->lightShadowV->items.clear();
    figure->flushShadowPosition();
    EXPECT_EQ(figure->shadowImg->texture(), world->shadowT);
    EXPECT_EQ(figure->shadowImg->width(), 60);
}

TEST_F(Shadows, FlickerWithTheirLights)
{
    const Ref<QGameSprite> figure = this->figure();
    const Value fire = light(R"({"x":300,"y":600,"lr":200,"o":{"ssrmax":0.2,"ssmaxs":4}})");
    figure->flushShadowPosition();
    auto* drawn = fire["sd"][figure]["si"].as<QImage>();
    std::string heights;
    for (int step = 0; step < 9; ++step) {
        device.step();
        heights += Value(std::round(drawn->height())).toText().string() + " ";
    }
    EXPECT_EQ(heights, "105 110 115 120 115 110 105 100 105 ");
    EXPECT_FALSE(fire["o"].has("ssmins")) << "the light's own record stays as it is";
}

TEST_F(Shadows, AfterImagesTrailBehind)
{
    const Ref<QGameSprite> figure = this->figure();
    const int before = world->mosterSp->numChildren();
    figure->ghostStart();
    device.step(7);
    EXPECT_EQ(world->mosterSp->numChildren(), before + 2);
    EXPECT_EQ(world->mosterSp->getChildAt(before + 1), figure);
    figure->ghostStop();
    device.step(40);
    EXPECT_EQ(world->mosterSp->numChildren(), before);
}
