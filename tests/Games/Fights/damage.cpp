// What a blow or a heal does, number by number.

#include "Games/Fights/in_the_dark.h"

class Blows : public InTheDark {
protected:
    // What a blow of the skill takes, at certain values of both.
    int lossOf(Pairs attacker, Pairs target, const char* skillRow, int blows = 1)
    {
        skill(9002, skillRow);
        start({ fighter(1, 1, attacker, list({ 9002 })), fighter(2, 1, target) });
        const auto used = hero(1)->getSkillBySID(9002);
        int before = 0;
        for (int blow = 0; blow < blows; ++blow) {
            before = hp(enemy(1));
            used.call<&Fight_Action_SkillDefault::onAtkTarF>(enemy(1).get());
        }
        return before - hp(enemy(1));
    }
};

TEST_F(Blows, TakeWhatStrengthAndDefenceLeave)
{
    const char* physical = R"({"Type":"攻击","属性":"物理","攻击P":100})";
    const char* magic = R"({"Type":"攻击","属性":"魔法","攻击P":50})";
    const char* real = R"({"Type":"攻击","属性":"物理","攻击P":100,"真实伤害":false})";
    const char* repeated = R"({"Type":"攻击","属性":"物理","攻击P":100,"特殊属性":{"重复衰减":0.2}})";
    struct Case {
        const char* what;
        Pairs attacker, target;
        const char* skill;
        int blows, loss;
    };
    const Case cases[] = {
        { "no defence", {}, {}, physical, 1, 100 },
        { "a tenth gets through", {}, { { "物防", 95 } }, physical, 1, 10 },
        { "just more than a tenth", {}, { { "物防", 89 } }, physical, 1, 11 },
        { "a tenth of 9 is nothing", { { "物攻", 9 } }, { { "物防", 9 } }, physical, 1, 0 },
        { "a negative defence adds to no attack", { { "物攻", 0 } }, { { "物防", -5 } }, physical, 1, 5 },
        { "half the magic, and the weapon's other side", { { "武器物攻", 30 } }, {}, magic, 1, 80 },
        { "whole numbers first", {}, {}, R"({"Type":"攻击","属性":"物理","攻击P":205})", 1, 205 },
        { "also when it is critical", { { "暴击率", 100 }, { "暴击值", 205 } }, {}, physical, 1, 205 },
        { "two bonuses on each other", { { "物攻加成", 10 }, { "伤害加成", 50 } }, {}, physical, 1, 165 },
        { "a critical hit of 150%", { { "暴击率", 100 } }, {}, physical, 1, 150 },
        { "a critical hit of its own strength", { { "暴击率", 100 }, { "暴击值", 200 } }, {}, physical, 1, 200 },
        { "a reduction in per cent", {}, { { "物理减免", 25 } }, physical, 1, 75 },
        { "true damage knows neither", {}, { { "物理减免", 25 }, { "物防", 50 } }, real, 1, 100 },
        { "the third blow of one use", {}, {}, repeated, 3, 64 },
        { "no kind of damage", {}, {}, R"({"Type":"攻击"})", 1, 0 },
    };
    for (const Case& one : cases)
        EXPECT_EQ(lossOf(one.attacker, one.target, one.skill, one.blows), one.loss) << one.what;
}

TEST_F(Blows, MissByTheDifferenceOfAimAndDodge)
{
    start({ fighter(1, 1, { { "命中", 100 } }), fighter(2, 1, { { "闪避", 8 }, { "闪避2", 2 } }) });
    Random::feed({ 0.909 });
    strike(hero(1), enemy(1));
    EXPECT_EQ(hp(enemy(1)), 900) << "a roll of 90";
    enemy(1)->change属性(attr::闪避2, 2, true); // The hit has made him more careful.
    Random::feed({ 0.91 });
    strike(hero(1), enemy(1));
    EXPECT_EQ(hp(enemy(1)), 900) << "a roll of 91";
}

TEST_F(Blows, HealTheOneWhoStealsLife)
{
    start({ fighter(1, 1, { { "hp", 100 }, { "hpMax", 1000 }, { "物攻", 205 }, { "吸血", 10 }, { "吸血加成", 50 } }),
        fighter(2, 1) });
    strike(hero(1), enemy(1));
    EXPECT_EQ(hp(hero(1)), 130);
}

TEST_F(Blows, HealByMagicOrLifeAndCleanse)
{
    skill(9002, R"({"Type":"辅助","治疗hp":95,"解除异常":1})");
    skill(9003, R"({"Type":"辅助","特殊属性":{"hp百分比":16}})");
    buff(990001, R"({"持续方式":"永久","异常状态":true})");
    start({ fighter(1, 1, { { "hp", 100 }, { "hpMax", 1000 }, { "技能命中", 100 } }, list({ 9002, 9003 })),
        fighter(2, 1) });
    for (int count = 0; count < 3; ++count)
        hero(1)->layBuff(990001);
    Random::feed({ 0.99, 0.49, 0.25 }); // The chance is 100, then 50, then 25.
    hero(1)->getSkillBySID(9002).call<&Fight_Action_SkillDefault::onPureTarF>(hero(1).get());
    EXPECT_EQ(hp(hero(1)), 195);
    EXPECT_EQ(hero(1)->badBuffs().size(), 1);
    hero(1)->getSkillBySID(9003).call<&Fight_Action_SkillDefault::onPureTarF>(hero(1).get());
    EXPECT_EQ(hp(hero(1)), 355);
    hero(1)->change属性(attr::治疗加成, -500);
    hero(1)->bePureF(100);
    EXPECT_EQ(hp(hero(1)), 355) << "no heal turns into a wound";
    hero(1)->change属性(attr::治疗加成, 50, true);
    hero(1)->bePureF(1000);
    EXPECT_EQ(hp(hero(1)), 1000);
}

TEST_F(Blows, AreReportedAsTheyWereComputed)
{
    buff(990002, R"({"持续方式":"永久","生成条件":"命中"})");
    skill(9002, R"({"Type":"攻击","属性":"物理","攻击P":100,"Name":"重击","目标buff":990002,"目标buff概率":100})");
    start({ fighter(1, 1, {}, list({ 9002 })), fighter(2, 1, { { "物防", 20 }, { "物理减免", 50 } }) });
    Value report;
    fight->onReport = [&](const Value& one) { report = one; };
    strike(hero(1), enemy(1), 9002);
    EXPECT_EQ(report["释放技能"], "重击");
    EXPECT_EQ(report["被击方"]["属性"]["hp当前"], 1000) << "as it was before";
    EXPECT_TRUE(report["被击方"]["属性"]["hp"].isAbsent());
    EXPECT_EQ(writeJson(report["理论伤害"]), R"({"物理":100,"魔法":0})");
    EXPECT_EQ(writeJson(report["防御后伤害"]), R"({"物理":80,"魔法":0})");
    EXPECT_EQ(writeJson(report["减免后伤害"]), R"({"物理":40,"魔法":0})");
    EXPECT_EQ(writeJson(report["最终伤害"]), R"({"物理":40,"魔法":0})");
    EXPECT_EQ(writeJson(report["添加buff"]), "[990002]");
    EXPECT_EQ(hp(enemy(1)), 960);

    hero(1)->change属性(attr::命中, -1000, true);
    strike(hero(1), enemy(1), 9002);
    EXPECT_EQ(report["是否闪避"], true);
    EXPECT_TRUE(report["理论伤害"].isAbsent() && report["添加buff"].isAbsent());
    fight->onReport = nullptr;
}
