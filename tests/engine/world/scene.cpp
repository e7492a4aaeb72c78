#include "engine/world/roadside.h"

using Scene = Roadside;

TEST_F(Scene, IsAsHighAsItsStage)
{
    EXPECT_TRUE(std::isnan(world->rightBorder)) << "nobody knows yet how large it is";
    show();
    EXPECT_DOUBLE_EQ(world->line1, 600);
    EXPECT_DOUBLE_EQ(world->line2, 500);
    EXPECT_NEAR(world->powerScale(), 0.4167, 0.0001);
    EXPECT_NEAR(world->rightBorder, 2166.67, 0.01);
}

TEST_F(Scene, ShowsWhoIsNearBeforeWhoIsFar)
{
    show();
    const auto near = walker(), deeper = walker(), far = walker(0, 2);
    deeper->y(590);
    EXPECT_FALSE(near->parent());
    device.step(4);
    EXPECT_EQ(world->mosterSp->children(), (std::vector<Ref<DisplayObject>>{ deeper, near }));
    EXPECT_EQ(far->parent(), world->mosterSp2);
    EXPECT_EQ(near->checked, 1) << "three who came at once are sorted once";

    const auto last = walker();
    for (int frame = 0; frame < 3; ++frame) { // Whoever looks for blows sorts the list by other rules.
        world->worldSprites->reverse();
        world->flushDepth();
        EXPECT_EQ(world->mosterSp->children(), (std::vector<Ref<DisplayObject>>{ deeper, last, near }));
    }

    int left = 0;
    world->addEventListener(QWorld::EVENT_REMOVE_PERSON, [&] { ++left; });
    world->removeGameSprite(near);
    world->removeGameSprite(near);
    EXPECT_EQ(left, 1);
    EXPECT_EQ(QWorld::instance, Value(world));
    world->dispose();
    EXPECT_TRUE(QWorld::instance.isAbsent());
}
