// Rounds and turns: who acts when, what it does to the rage of his side, who strikes back, and how it ends.

#include "Games/Fights/in_the_dark.h"

#include "Games/Models/PlayerMain.h"
#include "assets/VertionVo.h"

// Drives a fight frame by frame and notes who acts through onReport, so that an order of turns can
// be compared as one string. Fighters from weak() take turns without doing damage, which leaves
// the hp to what a test is about.
class Turns : public InTheDark {
protected:
    // Frames until the fight is over; who acted, by name, in the order in which they did.
    std::string play(int frames = 1000)
    {
        std::string acted;
        fight->onReport = [&](const Value& report) { acted += report["攻击方"]["name"].toText().string() + " "; };
        // The count is lowered before it is compared, so play(4) runs three frames at most.
        while (--frames > 0 && !fight->isOver)
            fight->enterF();
        // The report writes into a local string, so it must not stay behind for frames that run
        // after this call.
        fight->onReport = nullptr;
        return acted;
    }
    static Value weak(int camp, int slot, Pairs more = {}) // A fighter who can't hurt a fly.
    {
        const Value one = fighter(camp, slot, more);
        // Set after `more`, so a 物攻 given there does not last.
        one["属性"].set("物攻", 0);
        return one;
    }
};

TEST_F(Turns, GoToTheFastestFirst)
{
    start({ fighter(2, 2, { { "速度", 90 }, { "hp", 150 } }), fighter(2, 7, { { "速度", 120 }, { "hp", 150 } }),
        fighter(1, 5, { { "速度", 90 } }), fighter(1, 1, { { "速度", 90 } }) });
    std::string order;
    for (const Ref<Fight_Role>& one : fight->order().waiting())
        order += one->Name.string() + " ";
    // Equal speeds go to side 1 first and then to the lower slot, whatever the order in which the
    // fighters were listed.
    EXPECT_EQ(order, "F27 F11 F15 F22 ");
}

TEST_F(Turns, EndWhenASideOrThePlayersHeroHasFallen)
{
    start({ fighter(1, 1), weak(2, 1, { { "hp", 250 } }) });
    // 250 hp last for three blows of 100, and the third comes before F21 has his turn in round 3.
    EXPECT_EQ(play(), "F11 F21 F11 F21 F11 ");
    EXPECT_TRUE(fight->isWin);
    EXPECT_EQ(fight->rounds, 3);

    const Ref<RoleModel> main = make<RoleModel>();
    main->isMainRole = true;
    const Value leader = weak(1, 1, { { "hp", 50 } });
    leader.set("rm", main);
    start({ leader, weak(1, 2), fighter(2, 1) });
    play();
    EXPECT_FALSE(fight->isWin) << "though another hero stands";
    EXPECT_FALSE(hero(2)->isDead);
}

TEST_F(Turns, FillAndSpendTheRageOfASide)
{
    const Ref<PlayerMain> player = PlayerMain::getInstance();
    player->nowAssis = make<AssistanceModel>();
    player->nowAssis->nowPower(20);
    SData_Other::getInstance()->Dic.set("怒气被击增加", 3);
    skill(9002, R"({"Type":"攻击","范围":"全体","属性":"物理","攻击P":100,"costValue":"怒气","cost":15,"cd":2})");
    start({ fighter(1, 1, {}, list({ 9002 })), weak(2, 1, { { "hp", 50 } }), weak(2, 2) });
    play(4); // The fighter's turn.
    EXPECT_EQ(player->nowAssis->nowPower(), 20 - 15 + 5 + 1) << "spent, a kill, a turn";
    EXPECT_EQ(fight->camp2Power, 6) << "two were hit";
    // Two things forbid it: the cooldown has begun, and the 11 rage that are left do not pay for
    // 15.
    EXPECT_FALSE(hero(1)->getSkillBySID(9002).call<&Fight_Action_SkillDefault::canUse>());
    hero(1)->onRealDeadF();
    // A fall gives 5 to the other side, on top of its 6.
    EXPECT_EQ(fight->camp2Power, 11);
    // The player is a shared instance, so his assistant would otherwise still be there for later
    // tests.
    player->destroyF();
}

TEST_F(Turns, BelongToWhoStrikesBackInBetween)
{
    start(
        { fighter(1, 1), weak(2, 1, { { "反击几率", 1 }, { "反击技能", 9001 } }), weak(2, 2, { { "反击几率", 1 } }) });
    // The first F21 is the answer to the blow, the second his own turn. F22 has the chance but no
    // 反击技能.
    EXPECT_EQ(play(8), "F11 F21 F21 F22 ") << "only who knows a way to";

    // Two who can't hurt each other, and always strike back: the round ends all the same.
    const Pairs stubborn = { { "反击几率", 100 }, { "反击技能", 9001 } };
    start({ weak(1, 1, stubborn), weak(2, 1, stubborn) });
    play(500);
    EXPECT_GT(fight->rounds, 1);
}

TEST_F(Turns, AreLostOrDoubledByBuffs)
{
    buff(990001, R"({"持续方式":"永久","生效时间":"回合开始","生效方式":"无法行动","生效条件":"必定"})");
    buff(990002, R"({"持续方式":"永久","生效时间":"回合结束","生效方式":"额外行动","生效条件":"必定"})");
    buff(990003,
        R"({"持续方式":"永久","生效时间":"回合开始","生效方式":"增加属性","生效条件":"必定","属性":{"hp消耗":-2000}})");
    start({ weak(1, 1), weak(2, 1), weak(2, 2), weak(2, 3) });
    hero(1)->layBuff(990002);
    enemy(1)->layBuff(990001);
    enemy(2)->layBuff(990003);
    // F11 acts again because of 990002, F21 is held by 990001, and F22 loses 2000 of his 1000 hp
    // before he can act.
    EXPECT_EQ(play(9), "F11 F11 F23 ");
    EXPECT_TRUE(enemy(2)->isDead) << "nobody acts below 0";
}

TEST_F(Turns, LetEnemiesRunAway)
{
    // With speed 1 the hero comes last, so the enemy is gone before anybody has struck, and the
    // fight is won without a death.
    start({ weak(1, 1, { { "速度", 1 } }), weak(2, 3, { { "逃跑概率", 100 } }) });
    buff(990001, R"({"持续方式":"永久","生效时间":"回合结束","生效方式":"额外行动","生效条件":"必定"})");
    enemy(3)->layBuff(990001);
    EXPECT_EQ(play(), "F23 ");
    EXPECT_TRUE(fight->isWin);
    EXPECT_EQ(writeJson(fight->Arr_escapeEnemy), "[3]") << "once, whatever else he could still do";
}

TEST_F(Turns, WaitForScenesThatExplode)
{
    buff(990001,
        R"({"持续方式":"延迟","持续回合":1,"场景buff":true,"生效方式":"爆炸","特殊":{"属性":"物理","范围":"单体","攻击p":100}})");
    buff(990002,
        R"({"持续方式":"回合","持续回合":5,"场景buff":true,"生效方式":"爆炸","特殊":{"属性":"物理","范围":"单体","攻击p":10}})");
    start({ weak(1, 1), weak(2, 1) });
    // He has strength only while the buffs are laid. The 100 for each of two bombs and the 10 of
    // the fire therefore come from the 物攻 he had then, not from the 0 he has when they go off:
    // 1000 - 200 - 10 = 790.
    hero(1)->change属性(attr::物攻, 100, true);
    for (const int id : { 990002, 990001, 990001 })
        enemy(1)->layBuff(id, hero(1).get());
    hero(1)->change属性(attr::物攻, 0, true);
    while (fight->rounds < 2 || !fight->isWaitingSelect)
        fight->enterF();
    EXPECT_EQ(hp(enemy(1)), 790) << "each bomb once, and the fire once though the round was interrupted twice";
}

TEST_F(Turns, LeaveNobodyUnstruckWhenTheAttackerFalls)
{
    skill(9002, R"({"Type":"攻击","范围":"全体","属性":"物理","攻击P":100,"攻击帧":[5,9]})");
    buff(990001,
        R"({"持续方式":"永久","生效时间":"被攻击后","生效方式":"反弹伤害","生效条件":"必定","特殊":{"反弹比例":100}})");
    // The first enemy returns 100 to an attacker with 50 hp, who dies within the blow of frame 5.
    // The second hero keeps his side standing, so that it is not the end of the fight that stops
    // the blow of frame 9.
    start({ fighter(1, 1, { { "hp", 50 } }, list({ 9002 })), weak(2, 1), weak(2, 2), weak(1, 2) });
    enemy(1)->layBuff(990001);
    play(4);
    EXPECT_TRUE(hero(1)->isDead);
    EXPECT_EQ(hp(enemy(1)), 900);
    EXPECT_EQ(hp(enemy(2)), 900) << "in the same blow; the second one never comes";
}

TEST_F(Turns, StrikeNobodyWhenTheirPriceIsTheLastLife)
{
    // The price of 100% takes all of his hp, and it is paid before the blow.
    skill(9002, R"({"Type":"攻击","范围":"单体","属性":"物理","攻击P":100,"costValue":"hp","cost":"100%"})");
    start({ fighter(1, 1, {}, list({ 9002 })), fighter(2, 1) });
    fight->run(1);
    EXPECT_TRUE(hero(1)->isDead);
    EXPECT_EQ(hp(enemy(1)), 1000);
}

TEST_F(Turns, TakeTheStepsThatAScriptFromTheServerTells)
{
    const Ref<VertionVo> versions = VertionVo::getInstance();
    // The class in the script extends the one whose name it bears, so it keeps the built-in
    // behaviour except for enterF, which strikes twice and ends the animation in a single frame.
    versions->change代码资源("Fight_Action_SkillAniController",
        "package Games.Fights { public class Fight_Action_SkillAniController extends Fight_Action_SkillAniController {"
        "    private var used;"
        "    public function Fight_Action_SkillAniController(skill) { super(skill); used = skill; }"
        "    public function enterF() { used.checkAtkF(); used.checkAtkF(); used.onAniEndF(); } } }");
    versions->changeVertion("Fight_Action_SkillAniController", 6);
    start({ fighter(1, 1), weak(2, 1) });
    while (fight->nowRole != enemy(1))
        fight->enterF();
    EXPECT_EQ(hp(enemy(1)), 800) << "two blows instead of one";
}

TEST_F(Turns, LetLightningLeapFromOneToTheNext)
{
    skill(9002,
        R"({"Type":"攻击","范围":"全体随机","属性":"魔法","攻击P":130,"class":"Fight_Action_Skill_Lighting","特殊属性":{"攻击人数":3,"衰减":20}})");
    start({ fighter(1, 1, {}, list({ 9002 })), weak(2, 1), weak(2, 2), weak(2, 3), weak(2, 4) });
    play(10);
    // Each leap loses 20% of the first blow, not of the one before: 130, 104, 78. Compounded, the
    // third would be 83.2. With 攻击人数 3 the fourth enemy is left out.
    EXPECT_EQ(hp(enemy(1)), 870);
    EXPECT_EQ(hp(enemy(2)), 896);
    EXPECT_EQ(hp(enemy(3)), 922);
    EXPECT_EQ(hp(enemy(4)), 1000);
}

TEST_F(Turns, EndWhenLightningNeverStrikes)
{
    skill(9002,
        R"({"Type":"攻击","范围":"全体随机","属性":"魔法","攻击P":130,"class":"Fight_Action_Skill_Lighting",
            "特殊属性":{"攻击人数":3},"costValue":"hp","cost":"100%"})");
    // The price kills the attacker before any lightning; the second hero keeps the fight going, so
    // a turn that never ended would show as a round that never ends.
    start({ fighter(1, 1, {}, list({ 9002 })), weak(2, 1), weak(1, 2) });
    play(100);
    EXPECT_TRUE(hero(1)->isDead);
    EXPECT_GT(fight->rounds, 1);
}

TEST_F(Turns, EndWhenWhoRunsAwayIsKilledBeforeOrOnHisWay)
{
    // He is struck down either when his turn comes or once he is already running. In both cases
    // the turn must pass on, to which the second enemy and a later round bear witness.
    for (const bool isOnHisWay : { false, true }) {
        start({ weak(1, 1, { { "速度", 1 } }), weak(2, 1, { { "逃跑概率", 100 } }), weak(2, 2) });
        // Held here so that he can still be asked after the fight has let go of him.
        const Ref<Fight_Role> thief = enemy(1);
        while (isOnHisWay ? thief->nowAction != "逃跑" : fight->nowRole != thief)
            fight->enterF();
        thief->beHurtF(5000, 0);
        play(100);
        EXPECT_TRUE(thief->isDead);
        EXPECT_GT(fight->rounds, 1) << isOnHisWay;
    }
}

TEST_F(Turns, GoOnWithoutWhoHasNoPlaceOrFigure)
{
    // One warning is for slot 9, the other for the RoleID without a face; both must be expected
    // before the start, which raises them.
    expectWarning("没有位置！");
    expectWarning("SData_Faces没有数据");
    const Value stranger = fighter(2, 2);
    stranger.set("RoleID", 4711);
    start({ fighter(1, 1), fighter(2, 1), fighter(2, 9), stranger });
    EXPECT_EQ(fight->fighters().size(), 2);
}
