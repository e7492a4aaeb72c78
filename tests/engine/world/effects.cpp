// What flies, falls, speaks and stands still in a world, with the pictures that were drawn for it.

#include "display/mesh_batch.h"
#include "engine/assets/QAssetManager.h"
#include "engine/base/Util.h"
#include "engine/server/RoleInfo.h"
#include "engine/world/effects/ApartLogic.h"
#include "engine/world/effects/FireEffectLogic.h"
#include "engine/world/effects/Ghost.h"
#include "engine/world/effects/HitTextEffect.h"
#include "engine/world/effects/NumberDisplay.h"
#include "engine/world/effects/QProp.h"
#include "engine/world/effects/QPropIco.h"
#include "engine/world/effects/ShowPropLogic.h"
#include "engine/world/effects/TalkBubbleLogic.h"
#include "engine/world/roadside.h"

struct Effects : Roadside {
    Effects()
    {
        show();
        const auto loader = QAssetManager::getInstance();
        loader->addLoad("effect.qmc", "other");
        loader->addLoad("qipao.qmc", "qui");
        loader->loadStart();
        for (int frame = 0; frame < 100 && loader->getLibObj("qipao").isAbsent(); ++frame)
            device.step(1);
        hero = walker(500);
        hero->addChild(make<Quad>(60, 120));
        device.step(4);
    }
    template <class T>
    static std::vector<Ref<T>> all(const Ref<Container>& container)
    {
        std::vector<Ref<T>> found;
        for (const Ref<DisplayObject>& child : container->children())
            if (auto* one = dynamic_cast<T*>(child.get()))
                found.emplace_back(one);
        return found;
    }

    Ref<Bystander> hero;
};

TEST_F(Effects, TextsRiseAndFade)
{
    EXPECT_TRUE(world->shadowT && world->shadowT2) << "they came with the library";
    struct Case {
        const char* text;
        double height; // On a screen of 1536 units
    };
    for (const auto& [text, height] : std::initializer_list<Case>{
             { "1234", 40 }, { "dead", 50 }, { "levelup", 150 }, { "12hit", 80 }, { "no such word", 0 }, { "", 0 } }) {
        SCOPED_TRACE(text);
        world->he->showEffectText(text, 300, 200, 0xFF0000);
        device.step(1);
        EXPECT_EQ(static_cast<bool>(world->he->parent()), height > 0);
        const Rectangle box = world->he->getBounds(world->he.get());
        EXPECT_NEAR(box.height, height * Util::powerScale, 0.5);
        if (height > 0) {
            EXPECT_NEAR(box.x + box.width / 2, 300, 1);
        }
        device.step(58);
        EXPECT_EQ(static_cast<bool>(world->he->parent()), height > 0);
        device.step(2);
        EXPECT_FALSE(world->he->parent()) << "it is gone, and costs nothing";
    }
    const auto number = make<NumberDisplay>("effect", 120);
    const auto digit = number->getChildAt(0);
    number->number(120);
    EXPECT_EQ(number->getChildAt(0), digit);
    number->number(7);
    EXPECT_EQ(number->numChildren(), 1);
}

TEST_F(Effects, AMomentStandsStillUnlessTheGameStopsMeanwhile)
{
    for (const bool goesAway : { false, true }) {
        world->soundWave({ 300, 300 }, 200);
        device.step(3);
        world->soundWave({ 400, 300 }, 200);
        device.step(5);
        EXPECT_FALSE(Config::NowGpu->isStarted);
        EXPECT_TRUE(Config::NowGpu->isRendering) << "the rings are seen";
        Config::Active = !goesAway;
        device.step(3);
        EXPECT_EQ(Config::NowGpu->isStarted, !goesAway);
        device.step(20);
        EXPECT_EQ(world->numChildren(), goesAway ? 2 : 1);
    }
}

TEST_F(Effects, ComeToAnEndByThemselves)
{
    const auto ghost = make<Ghost>(Texture::fromColor(50, 50), hero);
    world->mosterSp->addChild(ghost);
    device.step(1);
    EXPECT_NEAR(ghost->x(), 10, 1e-9) << "a fiftieth of the way to him";
    device.step(20);
    EXPECT_FALSE(ghost->parent());

    const auto fire = make<FireEffectLogic>(hero);
    const int before = world->mosterSp->numChildren();
    fire->start();
    EXPECT_EQ(world->mosterSp->numChildren(), before + 1);
    device.step(30);
    EXPECT_GT(world->mosterSp->numChildren(), before + 1) << "one flame follows the other";
    fire->stop();
    fire->start();
    fire->stop();
    device.step(90);
    EXPECT_EQ(world->mosterSp->numChildren(), before);
}

TEST_F(Effects, WhatFallsApartInTheAirEndsOnTheFloor)
{
    hero->height_ = -200;
    const auto part = hero->getChildAt(0);
    make<ApartLogic>(hero)->start();
    double lowest = 0;
    for (int frame = 0; frame < 200 && part->parent(); ++frame) {
        device.step(1);
        lowest = std::max(lowest, part->y());
    }
    EXPECT_FALSE(part->parent());
    EXPECT_NEAR(lowest, 260, 20) << "its middle lies half its height above it";
}

TEST_F(Effects, OneSpeaksAtATimeAndIsSeen)
{
    const auto guard = walker(30);
    const auto first = make<TalkBubbleLogic>(hero), second = make<TalkBubbleLogic>(guard),
               third = make<TalkBubbleLogic>(hero);
    device.step(2);
    first->talkBubble("Who goes there?", 400, "Guard");
    EXPECT_EQ(first->tb->parent(), world->getTopSp());
    device.step(40);
    EXPECT_DOUBLE_EQ(first->tb->alpha(), 1);
    EXPECT_EQ(first->tb->direction(), -1) << "he looks to the right";
    hero->turnDirection();
    device.step(1);
    EXPECT_EQ(first->tb->direction(), 1);

    third->talkBubble("Keep this!", 400, nullptr, true);
    second->talkBubble("A friend, who comes from afar and has much to tell.");
    device.step(40);
    EXPECT_FALSE(first->tb->parent());
    EXPECT_TRUE(third->tb->parent());
    EXPECT_GT(second->tb->getBounds(world->zwc.get()).x, -5) << "he stands at the edge";
    TalkBubbleLogic::hiddenAll();
    device.step(40);
    EXPECT_EQ(all<TalkBubble>(world->getTopSp()).size(), 0);

    first->talkBubble("I was");
    world->dispose();
    EXPECT_TRUE(first->tb->isRetired());
    first->talkBubble("gone");
    for (const auto& speech : { first, second, third })
        speech->dispose();
}

TEST_F(Effects, APictureInASpeechLoadsOnce)
{
    const auto speech = make<TalkBubbleLogic>(hero);
    device.step(2);
    speech->talkBubble("Take <img src='res/prop/W_Zhan_38_53.qmc' mcName='root' width='90' height='90'/>!");
    const double height = speech->tb->height();
    device.step(20);
    const Value library = QAssetManager::getInstance()->getLibObj("W_Zhan_38_53");
    EXPECT_FALSE(library.isAbsent());
    EXPECT_NEAR(speech->tb->height(), height, 1) << "its place was kept";
    device.step(20);
    EXPECT_EQ(QAssetManager::getInstance()->getLibObj("W_Zhan_38_53"), library);
    speech->dispose();
}

TEST_F(Effects, BagsBounceAndOpenForThePlayer)
{
    const auto props = ShowPropLogic::getInstance();
    const auto foe = walker(700);
    device.step(4);
    props->show(foe, list({ "sword" }));
    EXPECT_EQ(all<QProp>(world->mosterSp).size(), 0) << "nobody is there to take it";
    RoleInfo::getInstance()->user = hero;
    props->show(foe, list({ "sword" }));
    props->show(foe, nullptr);
    const auto bags = all<QProp>(world->mosterSp);
    ASSERT_EQ(bags.size(), 2);
    device.step(90);
    EXPECT_GT(bags[0]->x(), 700);
    EXPECT_LT(bags[1]->x(), 700);
    const double place = bags[0]->x();
    device.step(5);
    EXPECT_DOUBLE_EQ(bags[0]->x(), place) << "it lies still";
    EXPECT_DOUBLE_EQ(bags[0]->y(), foe->y());

    hero->height_ = -300;
    hero->moveToX(place);
    EXPECT_EQ(bags[0]->getCurrLabel(), "落地") << "he jumps over it";
    hero->height_ = 0;
    hero->moveToX(place);
    EXPECT_EQ(bags[0]->getCurrLabel(), "打开");
    int most = 0;
    for (int frame = 0; frame < 250; ++frame) {
        device.step(1);
        most = std::max(most, static_cast<int>(all<QPropIco>(world->mosterSp).size()));
    }
    EXPECT_EQ(most, 11);
    EXPECT_EQ(all<QPropIco>(world->mosterSp).size(), 0) << "all have reached him";
    EXPECT_FALSE(bags[0]->parent());
    EXPECT_TRUE(bags[1]->parent());
}
