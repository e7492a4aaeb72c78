#include "engine/world/effects/HitEffectLogic.h"
#include "engine/world/roadside.h"

struct Hits : Roadside {
    Hits()
    {
        show();
        attacker = walker(300);
        victim = walker(400);
    }
    Ref<HitEffectLogic> strike(const Ref<Bystander>& struck, int num, double stopTime = 0, int gsNum = 0)
    {
        const auto blow = make<HitEffectLogic>();
        world->mosterSp->addChild(blow->start(
            attacker, record(), struck, nullptr, [&] { ++ended; }, nullptr, num, stopTime, "打击效果", gsNum));
        return blow;
    }

    Ref<Bystander> attacker, victim;
    int ended = 0;
};

TEST_F(Hits, ShakeTheVictimAndHoldTheAttacker)
{
    strike(victim, 4);
    device.step(1);
    EXPECT_NEAR(victim->x(), 406.25, 0.01) << "15 of a screen of 1536 units, in the attacker's direction";
    device.step(1);
    EXPECT_DOUBLE_EQ(victim->x(), 400);
    EXPECT_FALSE(attacker->isPlay());
    device.step(2);
    EXPECT_TRUE(attacker->isPlay());
    EXPECT_EQ(ended, 1);
    device.step(3);
    EXPECT_DOUBLE_EQ(victim->x(), 400);
    EXPECT_FALSE(attacker->setStopObj);
}

TEST_F(Hits, ThrowBackWhoStrikesAGuard)
{
    strike(victim, 2, 0, 8);
    device.step(2);
    EXPECT_EQ(ended, 1);
    device.step(1);
    EXPECT_DOUBLE_EQ(victim->x(), 400) << "the defender stands again";
    EXPECT_LT(attacker->x(), 300);
    EXPECT_FALSE(attacker->isPlay());
    device.step(5);
    EXPECT_DOUBLE_EQ(attacker->x(), 300);
    EXPECT_TRUE(attacker->isPlay());
}

TEST_F(Hits, OnTwoAtOnceLetTheAttackerGoOn)
{
    struct Case {
        const char* what;
        int first, second;
        double stopTime;
        bool flies;
    };
    for (const auto& [what, first, second, stopTime, flies] : std::initializer_list<Case>{
             { "a barrel, then a monster", 4, 8, 50, false }, { "a monster, then a barrel", 8, 4, 50, false },
             { "two alike in the air", 4, 4, 0, true }, { "a stronger one in the air", 4, 8, 0, true } }) {
        SCOPED_TRACE(what);
        const auto barrel = walker();
        attacker->flies = flies;
        if (flies)
            attacker->stop();
        strike(barrel, first);
        strike(victim, second, stopTime);
        device.step(1);
        EXPECT_FALSE(attacker->isPlay() || attacker->flies);
        device.step(12);
        EXPECT_EQ(attacker->isPlay(), !flies);
        EXPECT_EQ(attacker->flies, flies);
    }
}

TEST_F(Hits, EndWhenTheNextOneComes)
{
    strike(victim, 8);
    device.step(1);
    strike(victim, 4);
    EXPECT_EQ(ended, 1);
    EXPECT_DOUBLE_EQ(victim->x(), 400);
    device.step(10);
    EXPECT_EQ(ended, 2);
    EXPECT_TRUE(attacker->isPlay());
}
