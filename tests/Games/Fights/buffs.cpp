// Buffs: how they are laid, when they act, what they change, and how they end.

#include "Games/Fights/in_the_dark.h"

#include "Games/Fights/Buffs/Fight_Buff_Blood.h"
#include "Games/Fights/Buffs/Fight_Buff_Shield.h"
#include "Games/Models/RoleModel.h"
#include "Games/Models/SkillModel.h"
#include "assets/VertionVo.h"

class Buffs : public InTheDark {
protected:
    void begin(Pairs hero = {}, Pairs enemy = {}) { start({ fighter(1, 1, hero), fighter(2, 1, enemy) }); }
    static int countOf(const Ref<Fight_Role>& one, int id)
    {
        return static_cast<int>(std::ranges::count_if(one->buffs,
            [&](const Made<Fight_Buff>& buff) { return compiled(buff)->ID == id && !compiled(buff)->end; }));
    }
    static Value hitOf(int damage) { return record({ { "伤害", damage }, { "暴击", false } }); }
};

TEST_F(Buffs, AddTheirValuesAndTakeThemBack)
{
    buff(990001, R"({"持续方式":"回合","持续回合":1,"生效时间":"生成","生效方式":"增加属性","生效条件":"必定",
        "属性":{"物攻":"10%","生命":50,"怒气":20,"速度":"-50%"}})");
    begin({ { "物攻", 155 } });
    const auto laid = hero(1)->layBuff(990001);
    EXPECT_EQ(hero(1)->value(attr::物攻), 170);
    EXPECT_EQ(hero(1)->value(attr::hpMax), 1050);
    EXPECT_EQ(hero(1)->value(attr::速度), 50);
    hero(1)->change属性(attr::物攻, 100);
    laid.call<&Fight_Buff::endF>();
    EXPECT_EQ(hero(1)->value(attr::物攻), 255) << "what was added, whatever it would be now";
    EXPECT_EQ(hero(1)->value(attr::hpMax), 1000);
    hero(1)->enterBuffF();
    EXPECT_EQ(countOf(hero(1), 990001), 0);
}

TEST_F(Buffs, HealNobodyByComingAndGoing)
{
    buff(990001,
        R"({"持续方式":"永久","生效时间":"生成","生效方式":"增加属性","生效条件":"必定","属性":{"生命":-200}})");
    const Value hero = fighter(1, 1), monster = fighter(2, 1);
    hero.set("武器buff", record({ { "990001", record() } }));
    monster.set("武器buff", record({ { "990001", record() } }));
    start({ hero, monster });
    for (const auto& [one, life] : { std::pair(this->hero(1), 800), std::pair(enemy(1), 1000) }) {
        EXPECT_EQ(hp(one), life) << "a hero who comes unhurt has all that his buffs leave him";
        EXPECT_EQ(one->value(attr::hpMax), 800);
        one->beHurtF(100, 0);
        for (const Made<Fight_Buff>& held : std::vector(one->buffs))
            held.call<&Fight_Buff::endF>();
        EXPECT_EQ(hp(one), life - 100);
        EXPECT_EQ(one->value(attr::hpMax), 1000);
    }
}

TEST_F(Buffs, LeaveAHeroTheLifeThatHeHasInTown)
{
    buff(990001, R"({"持续方式":"永久","生效时间":"生成","生效方式":"增加属性","生效条件":"必定","属性":{"hp":100}})");
    buff(
        990002, R"({"持续方式":"永久","生效时间":"生成","生效方式":"增加属性","生效条件":"必定","属性":{"hp":"20%"}})");
    skill(9003, R"({"Type":"被动","自身buff":990001})");
    const Ref<RoleModel> model = make<RoleModel>();
    model->DicValues = record({ { "hp", 1000 }, { "hp%", 10 } });
    model->DicSkills = dictionary({ { 9003, make<SkillModel>(9003, 1) } });
    const Value unknown, full = 1210, wounded = 700; // Known since the last fight.
    for (const auto& [blessing, known, most, now] : { std::tuple(0, unknown, 1210, 1210),
             { 990002, unknown, 1450, 1450 }, { 990002, full, 1450, 1450 }, { 990002, wounded, 1450, 700 } }) {
        model->baseBuff = blessing; // Only fights know of it.
        model->infoTemp = record({ { "hp", known } });
        const Ref<Map> info = model->getFightRoleInfo();
        for (const auto& [name, value] : std::initializer_list<std::pair<const char*, Value>>{
                 { "ID", 1 }, { "RoleID", 811 }, { "阵营", 1 }, { "位置", 1 } })
            info->set(name, value);
        start({ info, fighter(2, 1) });
        EXPECT_EQ(model->getMaxHP(), 1210);
        EXPECT_EQ(hero(1)->value(attr::hpMax), most);
        EXPECT_EQ(hp(hero(1)), now);
    }
}

TEST_F(Buffs, PileUpAsTheirRowsSay)
{
    const std::tuple<const char*, int, int> cases[] = { { "单例", 2, 2 }, { "叠加", 1, 3 }, { "唯一", 1, 2 } };
    for (const auto& [rule, count, rounds] : cases) {
        buff(990001, (std::string(R"({"持续方式":"回合","持续回合":2,"叠加":")") + rule + "\"}").c_str());
        begin();
        const auto first = hero(1)->layBuff(990001);
        hero(1)->layBuff(990001, nullptr, record({ { "持续回合", 3 } }));
        EXPECT_EQ(countOf(hero(1), 990001), count) << rule;
        EXPECT_EQ(compiled(first)->lastRounds, rounds) << rule;
    }
    buff(990001, R"({"持续方式":"永久","生成条件":"命中"})");
    begin();
    EXPECT_FALSE(hero(1)->layBuff(990001));
    EXPECT_TRUE(hero(1)->layBuff(990001, nullptr, list())) << "an empty list of hits is one";
    buff(990002, R"({"持续方式":"永久","生效时间":"其他buff生成","生效方式":"替换属性","生效条件":"必定",
        "属性":{"buff抵抗":true}})");
    hero(1)->layBuff(990002);
    EXPECT_FALSE(hero(1)->layBuff(990001, nullptr, list()));
}

TEST_F(Buffs, LastForTheHoldersTurns)
{
    buff(990001, R"({"持续方式":"回合","持续回合":2,"生效时间":"回合开始","生效方式":"无法行动","生效条件":"必定"})");
    begin();
    hero(1)->layBuff(990001);
    for (const bool holds : { true, true, false }) {
        hero(1)->onRoundStartF();
        hero(1)->checkBuffF(SData_Buff::BuffCheckType_ActionStart);
        EXPECT_EQ(hero(1)->isMarked(mark::无法行动), holds);
    }
}

TEST_F(Buffs, ActOnTheirConditionsOnly)
{
    const std::tuple<const char*, const char*, bool> cases[] = { // condition, special values, holds
        // A fighter who stands alone is in front and at the back.
        { "必定", "{}", true }, { "生命低于", R"({"hp":"30%"})", true }, { "生命低于", R"({"hp":"29%"})", false },
        { "生命低于", R"({"hp":300})", true }, { "生命低于+概率", R"({"hp":300,"概率":0.4})", false },
        { "概率", R"({"概率":0.5})", true }, { "有某个buff", R"({"buffname":"N990009"})", true },
        { "有某个buff", R"({"buffname":"别的"})", false }, { "有异常状态", "{}", true }, { "在后排", "{}", true },
        { "在前排", "{}", true }, { "无中生有", "{}", false }, { "必定", R"({"生效":false})", false }
    };
    buff(990009, R"({"持续方式":"永久","异常状态":true})");
    for (const auto& [condition, special, holds] : cases) {
        buff(990001,
            (std::string(R"({"持续方式":"永久","生效时间":"攻击前","生效方式":"中断技能","条件目标":"自身",
            "生效条件":")")
                + condition + R"(","特殊":)" + special + "}")
                .c_str());
        begin({ { "hp", 300 }, { "hpMax", 1000 } });
        hero(1)->layBuff(990009);
        hero(1)->layBuff(990001);
        Random::feed({ 0.5 });
        hero(1)->checkBuffF(SData_Buff::BuffCheckType_攻击前, enemy(1));
        EXPECT_EQ(hero(1)->isMarked(mark::中断技能), holds) << condition << special;
        Random::seed(1);
    }
}

TEST_F(Buffs, ReplaceAndLendValues)
{
    buff(990001,
        R"({"持续方式":"永久","生效时间":"获得属性","生效方式":"替换属性","生效条件":"必定","属性":{"物防":7}})");
    buff(990002,
        R"({"持续方式":"永久","生效时间":"流血","生效方式":"增加临时属性","生效条件":"必定","属性":{"流血加成":30}})");
    begin({ { "物防", 50 } });
    hero(1)->layBuff(990001);
    EXPECT_EQ(hero(1)->value(attr::物防), 7);
    hero(1)->layBuff(990002);
    hero(1)->checkBuffF(SData_Buff::BuffCheckType_blood);
    EXPECT_EQ(hero(1)->value(attr::流血加成), 30) << "also to who had none";
    hero(1)->onRoundStartF();
    EXPECT_EQ(hero(1)->value(attr::流血加成), 0);
    EXPECT_TRUE(hero(1)->get属性("没有", false).isAbsent());
    EXPECT_EQ(hero(1)->get属性("没有"), 0);
}

TEST_F(Buffs, CostWhatTheirHolderCanPay)
{
    buff(990001, R"({"持续方式":"回合","持续回合":5,"生效条件":"消耗","消耗属性名":"mp","消耗属性量":600})");
    buff(990002, R"({"持续方式":"永久","生效条件":"消耗","消耗属性名":"hp","消耗属性量":600,"消耗强制":true})");
    buff(990003,
        R"({"持续方式":"回合","持续回合":1,"生效条件":"消耗","消耗属性名":"生命","消耗属性量":0.15,"消耗强制":true})");
    begin();
    enemy(1)->layBuff(990003);
    enemy(1)->onRoundStartF();
    EXPECT_EQ(hp(enemy(1)), 850) << "a share of his life";
    hero(1)->layBuff(990001);
    hero(1)->onRoundStartF();
    EXPECT_EQ(hero(1)->value(attr::mp), 400);
    hero(1)->onRoundStartF();
    EXPECT_EQ(countOf(hero(1), 990001), 0) << "it ends unpaid";
    hero(1)->layBuff(990002);
    hero(1)->onRoundStartF();
    EXPECT_EQ(hp(hero(1)), 400);
    hero(1)->onRoundStartF();
    EXPECT_TRUE(hero(1)->isDead) << "one that must be paid";
}

TEST_F(Buffs, BuildUpWhatDoesNotHappen)
{
    begin({ { "暴击率", 10 } }, { { "闪避", 15 } });
    const auto used = hero(1)->getSkillBySID(9001);
    for (const double more : { 2.0, 4.0 }) {
        Random::feed({ 0, 0.99 });
        strike(hero(1), enemy(1));
        hero(1)->checkBuffF(SData_Buff::BuffCheckType_攻击后, compiled(used)->Arr_hit);
        EXPECT_EQ(hero(1)->get属性(attr::暴击率2), more);
        EXPECT_EQ(enemy(1)->get属性(attr::闪避2), more * 1.5);
    }
    Random::feed({ 0, 0 });
    strike(hero(1), enemy(1));
    hero(1)->checkBuffF(SData_Buff::BuffCheckType_攻击后, compiled(used)->Arr_hit);
    EXPECT_EQ(hero(1)->get属性(attr::暴击率2), 0);
}

TEST_F(Buffs, ShieldTheirHolder)
{
    buff(990001, R"({"class":"Fight_Buff_Shield","持续方式":"永久","生效条件":"必定","特殊":{"护盾":50}})");
    skill(9002, R"({"Type":"攻击","属性":"物理魔法","攻击P":100})");
    start({ fighter(1, 1, { { "物攻", 60 }, { "魔攻", 70 } }, list({ 9002 })), fighter(2, 1, { { "魔攻", 100 } }) });
    const auto shield = enemy(1)->layBuff(990001, enemy(1).get());
    enemy(1)->layBuff(990001, enemy(1).get());
    EXPECT_EQ(static_cast<Fight_Buff_Shield*>(shield.native())->Num, 100) << "a second one makes the first stronger";
    strike(hero(1), enemy(1), 9002);
    EXPECT_EQ(hp(enemy(1)), 970) << "60 and 40 are absorbed";
    EXPECT_TRUE(shield.native()->end);
}

TEST_F(Buffs, BleedFromTheBlowThatMadeThem)
{
    buff(990001,
        R"({"class":"Fight_Buff_Blood","持续方式":"回合","持续回合":2,"生成条件":"命中","生效条件":"必定","特殊":{"比例":20}})");
    begin({ { "流血加成", 30 } }, { { "hp", 2 } });
    EXPECT_FALSE(hero(1)->layBuff(990001)) << "a miss";
    const auto wound = hero(1)->layBuff(990001, enemy(1).get(), hitOf(50));
    EXPECT_EQ(writeJson(static_cast<Fight_Buff_Blood*>(wound.native())->getSaveDic()),
        R"({"ID":990001,"time":2,"hp":13,"name":"N990001"})");
    for (const int left : { 987, 974, 974 }) {
        hero(1)->onRoundStartF();
        hero(1)->checkBuffF(SData_Buff::BuffCheckType_ActionStart);
        EXPECT_EQ(hp(hero(1)), left);
    }
    hero(1)->layBuff(990001, nullptr, record({ { "持续回合", 1 }, { "hp", 70 } }));
    hero(1)->checkBuffF(SData_Buff::BuffCheckType_ActionStart);
    EXPECT_EQ(hp(hero(1)), 904) << "brought along from the last fight";
}

TEST_F(Buffs, TurnDefenceIntoStrengthForAWhile)
{
    begin({ { "物防", 80 } });
    buff(990001,
        R"({"class":"Fight_Buff_Skill1005_Crazy","持续方式":"回合","生效时间":"生成","生效方式":"增加属性","生效条件":"必定","特殊":{"防御损失":50,"攻击增加":100}})");
    const auto rage = hero(1)->layBuff(990001);
    EXPECT_EQ(hero(1)->value(attr::物防), 40);
    EXPECT_EQ(hero(1)->value(attr::物攻), 180);
    rage.call<&Fight_Buff::endF>();
    EXPECT_EQ(hero(1)->value(attr::物防), 80);
    EXPECT_EQ(hero(1)->value(attr::物攻), 100);
}

TEST_F(Buffs, StrikeBackPassOnAndReduce)
{
    buff(990001,
        R"({"持续方式":"永久","生效时间":"被攻击后","生效方式":"反弹伤害","生效条件":"必定","特殊":{"反弹比例":30}})");
    buff(990002,
        R"({"持续方式":"永久","生效时间":"被攻击后","生效方式":"伤害减免","生效条件":"必定","特殊":{"伤害减免":{"物理":0.29}}})");
    buff(990003,
        R"({"持续方式":"永久","生效时间":"攻击前","生效方式":"额外buff","生效条件":"必定","特殊":{"额外buff":990004}})");
    buff(990004, R"({"持续方式":"关联来源buff","特殊":{"关联":"N990003"}})");
    buff(990005, R"({"class":"Fight_Buff_GetOthBuff","持续方式":"永久"})");
    begin();
    enemy(1)->layBuff(990001);
    enemy(1)->layBuff(990002);
    const auto source = hero(1)->layBuff(990003);
    strike(hero(1), enemy(1));
    EXPECT_EQ(hp(hero(1)), 970);
    EXPECT_EQ(hp(enemy(1)), 929);
    EXPECT_EQ(countOf(enemy(1), 990004), 1);
    source.call<&Fight_Buff::endF>();
    hero(1)->enterBuffF();
    EXPECT_EQ(countOf(enemy(1), 990004), 0) << "it was tied to the other one";

    expectWarning("buff修改属性错误：颜色");
    hero(1)->layBuff(990005).call<&Fight_Buff::initByDic>(
        Value(record({ { "BuffID", 990002 }, { "概率", 1 }, { "颜色", "红" } })));
    hero(1)->checkBuffF(SData_Buff::BuffCheckType_攻击后, list({ record({ { "id", "E1" } }) }));
    EXPECT_EQ(countOf(enemy(1), 990002), 2);
}

TEST_F(Buffs, TakeTheirConditionFromThePieceThatCarriesThemAndRestWhilePaused)
{
    buff(990001,
        R"({"持续方式":"永久","生效时间":"回合结束","生效方式":"无法行动","生效条件":"概率","特殊":{"概率":-1}})");
    buff(990002, R"({"class":"Fight_Buff_Magic","持续方式":"永久","特殊":{"回合结束":7}})");
    begin();
    const auto stops = hero(1)->layBuff(990001);
    compiled(hero(1)->layBuff(990002))->pause = true;
    hero(1)->checkBuffF(SData_Buff::BuffCheckType_ActionEnd);
    EXPECT_FALSE(hero(1)->isMarked(mark::无法行动));
    EXPECT_EQ(hero(1)->value(attr::mp), 1000);
    stops.call<&Fight_Buff::initByDic>(Value(record({ { "TypeAct", "必定" } })));
    hero(1)->checkBuffF(SData_Buff::BuffCheckType_ActionEnd);
    EXPECT_TRUE(hero(1)->isMarked(mark::无法行动));
}

TEST_F(Buffs, ExplodeWithTheStrengthOfTheirMaker)
{
    buff(990001,
        R"({"持续方式":"延迟","持续回合":2,"场景buff":true,"生效方式":"爆炸","特殊":{"属性":"物理","范围":"全体","攻击p":200,"Ani_hurtFrame":[3,6]}})");
    start({ fighter(1, 1), fighter(2, 1), fighter(2, 3) });
    enemy(1)->layBuff(990001, hero(1).get());
    hero(1)->change属性(attr::物攻, 0, true);
    const Made<Fight_Buff> bomb = fight->sceneBuffs().front();
    EXPECT_FALSE(bomb.call<&Fight_Buff::onScenceRoundF>());
    EXPECT_TRUE(bomb.call<&Fight_Buff::onScenceRoundF>());
    EXPECT_EQ(hp(enemy(1)), 600);
    EXPECT_EQ(hp(enemy(3)), 600);

    // A buff on a fighter himself keeps him busy, and ends, too.
    buff(990002,
        R"({"持续方式":"延迟","持续回合":1,"生效方式":"爆炸","特殊":{"属性":"物理","范围":"单体","攻击p":116}})");
    enemy(1)->layBuff(990002, enemy(3).get());
    enemy(1)->onRoundStartF();
    EXPECT_EQ(hp(enemy(1)), 484) << "whole numbers first";
    EXPECT_EQ(enemy(1)->busy, 1);
    enemy(1)->enterF();
    EXPECT_EQ(enemy(1)->busy, 0);
}

TEST_F(Buffs, LeaveTheDeadUnlessTheyAreForEver)
{
    buff(990001, R"({"持续方式":"永久"})");
    buff(990002, R"({"持续方式":"回合","持续回合":5})");
    begin();
    hero(1)->layBuff(990001);
    hero(1)->layBuff(990002);
    hero(1)->onRealDeadF();
    EXPECT_EQ(countOf(hero(1), 990001), 1);
    EXPECT_EQ(countOf(hero(1), 990002), 0);
}

TEST_F(Buffs, AreReplacedByAScriptFromTheServer)
{
    begin();
    const Ref<VertionVo> versions = VertionVo::getInstance();
    versions->change代码资源("Fight_Buff_Magic",
        "package Games.Fights { public class Fight_Buff_Magic extends Fight_Buff_Magic {"
        "    public function Fight_Buff_Magic(role, row, from, info) { super(role, row); }"
        "    public function checkF(key, info) { if (key == \"回合开始\") { Role.change属性(\"mp\", 7); } } } }");
    versions->changeVertion("Fight_Buff_Magic", 6);
    ASSERT_TRUE(hero(1)->layBuff(140000));
    const int before = hero(1)->value(attr::mp);
    hero(1)->checkBuffF(SData_Buff::BuffCheckType_ActionStart);
    EXPECT_EQ(hero(1)->value(attr::mp), before + 7);
}

TEST_F(Buffs, AreTheOnlyThingsThatAFighterKeepsAsSuch)
{
    begin();
    const std::size_t before = hero(1)->buffs.size();
    for (const Value& other : { Value(130303), Value(), Value(list()) }) {
        EXPECT_THROW(Value(hero(1)).call("addBuff", { other }), Error) << "a script hears of its mistake";
        EXPECT_THROW(Value(hero(1)).call("addLinkBuff", { "连锁", other }), Error);
        EXPECT_THROW(Value(hero(1)->fight).call("addScenceBuff", { other }), Error);
    }
    hero(1)->enterBuffF();
    EXPECT_EQ(hero(1)->buffs.size(), before);
}
