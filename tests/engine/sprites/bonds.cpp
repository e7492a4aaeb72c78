#include "engine/sprites/arena.h"

#include <numbers>

namespace {

struct Bonds : Arena {
    // He holds somebody 60 ahead of him with the label "throw", for the first 4 of its 6 frames.
    Ref<QGameSprite> holder()
    {
        return sprite(R"({"totalFrame":8,"frameLabels":{"待机":{"begin":0,"end":1},"throw":{"begin":1,"end":7},
            "long":{"begin":1,"end":3}},
            "areaObject":{"1":[{"p":true,"nhc":true,"x":50,"y":-80,"w":20,"h":40,"fNum":3}]}})");
    }
    Ref<QGameSprite> victim()
    {
        return sprite(
            R"({"totalFrame":4,"frameLabels":{"待机":{"begin":0,"end":2},"pose":{"begin":2,"end":4,"e_label":"待机"}}})",
            700);
    }
};

} // namespace

TEST_F(Bonds, HoldWhomHeThrowsUntilHeLetsGo)
{
    const Ref<QGameSprite> holder = this->holder(), victim = this->victim();
    victim->gotoAndPlayLabel("pose");
    holder->addPast(victim);
    holder->gotoAndPlayLabel("throw");
    EXPECT_EQ(victim->p_qgs, holder);
    holder->moveToX(520);
    EXPECT_EQ(victim->x(), 580);
    EXPECT_EQ(victim->jumpY(), -60);
    device.step(3);
    EXPECT_EQ(victim->currPlayLabel(), "pose") << "what he did ends only when he is free";
    device.step();
    EXPECT_FALSE(victim->p_qgs);
    EXPECT_FALSE(holder->pastArr);
    EXPECT_EQ(victim->currPlayLabel(), "待机");
    device.step(60);
    EXPECT_EQ(victim->jumpY(), 0) << "nobody hangs in the air";
}

TEST_F(Bonds, SwingWhomHeHoldsAround)
{
    for (const int facing : { 1, -1 }) {
        const Ref<QGameSprite> holder = sprite(R"({"totalFrame":8,"pivotX":0,
            "frameLabels":{"待机":{"begin":0,"end":1},"throw":{"begin":1,"end":7}},
            "areaObject":{"1":[{"p":true,"nhc":true,"x":50,"y":-80,"w":20,"h":40,"fNum":3}]},
            "areaRotation":{"1":{"r":-90,"x":30,"y":-50}}})");
        const Ref<QGameSprite> victim = this->victim();
        if (facing < 0)
            holder->turnLeft();
        holder->addPast(victim);
        holder->gotoAndPlayLabel("throw");
        holder->moveToX(510);
        EXPECT_EQ(victim->x(), 510 + 30 * facing);
        EXPECT_NEAR(victim->rotation(), -std::numbers::pi / 2 * facing, 1e-9);
        device.step(8);
        EXPECT_FALSE(victim->p_qgs);
        EXPECT_EQ(victim->rotation(), 0) << "he lands as he stood";
    }
}

TEST_F(Bonds, EndWithWhoeverGoes)
{
    for (const bool isHolder : { true, false }) {
        const Ref<QGameSprite> holder = this->holder(), victim = this->victim();
        holder->addPast(victim);
        holder->gotoAndPlayLabel("throw");
        ASSERT_EQ(victim->p_qgs, holder);
        (isHolder ? holder : victim)->dispose();
        EXPECT_FALSE(victim->p_qgs);
        EXPECT_FALSE(holder->pastArr);
    }
}

TEST_F(Bonds, AThrowMayLastLongerThanALabelsEnd)
{
    const Ref<QGameSprite> holder = this->holder(), victim = this->victim();
    holder->addPast(victim);
    holder->gotoAndPlayLabel("long");
    device.step(30);
    EXPECT_EQ(victim->p_qgs, holder);
    holder->stop();
    holder->gotoAndPlayLabel("待机");
    EXPECT_FALSE(victim->p_qgs);
}

TEST_F(Bonds, EffectsFollowHisHead)
{
    const Ref<QGameSprite> actor = this->victim();
    const auto stars = make<QMovieClip>(parseJson(R"({"mcObjs":{"root":{"totalFrame":1,"frameTime":33}}})"));
    actor->addEffect(stars);
    actor->addEffect(stars);
    EXPECT_EQ(world->mosterSp->getChildIndex(stars), world->mosterSp->getChildIndex(actor) + 1);
    actor->moveToX(600);
    actor->turnLeft();
    EXPECT_EQ(stars->x(), 600);
    EXPECT_EQ(stars->direction(), -1);
    actor->removeEffect(stars);
    EXPECT_FALSE(stars->parent());
    actor->addEffect(stars);
    actor->dispose();
    EXPECT_TRUE(stars->isDispose);
}
