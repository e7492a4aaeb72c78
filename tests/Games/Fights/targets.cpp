// Whom a skill reaches, and whom an enemy's rules choose.

#include "Games/Fights/in_the_dark.h"

#include "Games/Fights/Fight_AI.h"

// Poses one fighter with skill 9002 against seven enemies and writes down as JSON what the skill
// can reach, one inner list for each possible aim, so that grouping and order are compared too.
// The tests go on from there to the blow itself and to the choice that an enemy's rules make.
class Targets : public InTheDark {
protected:
    // The areas of a skill of the one on `slot`, against enemies on all slots but those that have fallen.
    std::string areasOf(const std::string& kind, int slot, std::initializer_list<int> fallen = {}, bool byHand = false,
        const char* type = "攻击")
    {
        skill(9002,
            (R"({"Type":")" + std::string(type) + R"(","范围":")" + kind + R"(","手选":)" + (byHand ? "1" : "0") + "}")
                .c_str());
        start({ fighter(1, slot, {}, list({ 9002 })), fighter(2, 1), fighter(2, 2), fighter(2, 3), fighter(2, 4),
            fighter(2, 5), fighter(2, 6), fighter(2, 7) });
        // They fall only after the start, so each of them had a place and lost it, which is what
        // the areas have to cope with.
        for (const int one : fallen)
            enemy(one)->onRealDeadF();
        return writeJson(hero(slot)->getSkillBySID(9002).call<&Fight_Action_SkillDefault::getCanAtkArea>());
    }
    // Slots are run together without a separator: fighters on 1 and 6 give "16", nobody gives "".
    static std::string slotsOf(const Value& fighters)
    {
        std::string slots;
        for (const auto& [index, one] : entriesOf(fighters))
            slots += one["Position"].toText();
        return slots;
    }
};

TEST_F(Targets, AreFoundByTheKindOfTheSkill)
{
    struct Case {
        const char* kind;
        int slot;
        std::initializer_list<int> fallen;
        const char* areas;
    };
    // Slot 1 stands in front, 2 to 4 in the middle, 5 to 7 behind; the rows are 1-3-6, 2-5 and
    // 4-7. A column skill takes the foremost column with anyone alive, so with 1 to 4 fallen it
    // takes 5, 6, 7. 起点十字 has its centre one step behind the first one struck: 1 leads to 3 and
    // its neighbours, and once 1 has fallen, 3 leads to 6, with 9 listed though nobody stands
    // there. 特殊_中前后单体 tries the middle, then the front, then the back.
    const Case cases[] = {
        { "单体", 4, { 1 }, "[[4]]" },
        { "单体", 2, { 1 }, "[[2]]" },
        { "单体", 3, { 1 }, "[[3]]" },
        { "横线", 3, {}, "[[1,3,6]]" },
        { "横线", 2, { 1 }, "[[2,5]]" },
        { "横线", 3, { 1, 2, 3, 4 }, "[[6]]" },
        { "竖线", 1, {}, "[[1]]" },
        { "竖线", 1, { 1 }, "[[2,3,4]]" },
        { "竖线", 3, { 1, 2, 3, 4 }, "[[5,6,7]]" },
        { "起点十字", 3, { 1 }, "[[3,5,6,7,9]]" },
        { "起点十字", 3, {}, "[[1,2,3,4,6]]" },
        { "全体随机", 3, {}, "[[1,2,3,4,5,6,7]]" },
        { "自身", 5, {}, "[[5]]" },
        { "特殊_中前后单体", 3, {}, "[[3]]" },
        { "特殊_中前后单体", 2, { 2, 3, 4 }, "[[1]]" },
        { "特殊_中前后单体", 4, { 1, 2, 3, 4 }, "[[7]]" },
    };
    for (const Case& one : cases)
        EXPECT_EQ(areasOf(one.kind, one.slot, one.fallen), one.areas) << one.kind << one.slot;
    // Chosen by hand, each slot that can be aimed at has an area beginning with itself: 3 also
    // reaches 1, 2, 4 and 6.
    EXPECT_EQ(areasOf("中心十字", 1, {}, true), "[[1,3],[2,3,5],[3,1,2,4,6],[4,3,7],[5,2,6],[6,3,5,7],[7,4,6]]");
    EXPECT_EQ(areasOf("后排单体", 1, {}, true), "[[5],[6],[7]]");
    EXPECT_EQ(areasOf("全体", 1, {}, true), "[[1,2,3,4,5,6,7]]");
}

TEST_F(Targets, ArePickedWhenTheBlowFalls)
{
    struct Case {
        const char* row;
        std::vector<double> random;
        const char* struck;
    };
    // Enemy 2 has a tenth of his hp but 3 has the fewest points, so the two hp rules part. All
    // have 魔攻 0, and then nobody is the highest. Without repeats, 0 draws the first who is left:
    // 2, then 3. With repeats, 0.9 of three points at 5 both times, and Arr_hit lists him once.
    const Case cases[] = {
        { R"({"Type":"攻击","范围":"全体血量最低"})", {}, "3" },
        { R"({"Type":"攻击","范围":"血量百分比最低"})", {}, "2" },
        { R"({"Type":"攻击","范围":"物攻最高"})", {}, "5" },
        { R"({"Type":"攻击","范围":"魔攻最高"})", {}, "" },
        { R"({"Type":"攻击","范围":"全体随机","特殊属性":{"攻击人数":2,"重复":0}})", { 0, 0 }, "23" },
        { R"({"Type":"攻击","范围":"全体随机","特殊属性":{"攻击人数":2,"重复":true}})", { 0.9, 0.9 }, "5" },
    };
    for (const Case& one : cases) {
        skill(9002, one.row);
        start({ fighter(1, 1, {}, list({ 9002 })), fighter(2, 2, { { "hp", 400 }, { "hpMax", 4000 }, { "魔攻", 0 } }),
            fighter(2, 3, { { "hp", 300 }, { "魔攻", 0 } }), fighter(2, 5, { { "物攻", 101 }, { "魔攻", 0 } }) });
        hero(1)->nowTars = list({ enemy(2), enemy(3), enemy(5) });
        const auto used = hero(1)->getSkillBySID(9002);
        for (const double number : one.random)
            Random::feed({ number });
        used.call<&Fight_Action_SkillDefault::checkAtkF>();
        std::string struck;
        for (const Value& hit : compiled(used)->Arr_hit->items)
            struck += fight->getRole(hit["id"])->ID.text().slice(1);
        EXPECT_EQ(struck, one.struck) << one.row;
        Random::seed(1);
    }
}

TEST_F(Targets, AreDrawnAwayByATaunt)
{
    skill(9002, R"({"Type":"攻击","范围":"全体","攻击P":100,"属性":"物理"})");
    buff(990001, R"({"class":"Fight_Buff_Skill105_BeGoodMan","持续方式":"回合","持续回合":2})");
    start({ fighter(1, 1, {}, list({ 9001, 9002 })), fighter(2, 1), fighter(2, 3) });
    enemy(3)->layBuff(990001);
    hero(1)->nowTars = list({ enemy(1), enemy(3) });
    const auto all = hero(1)->getSkillBySID(9002);
    all.call<&Fight_Action_SkillDefault::checkAtkF>();
    EXPECT_EQ(hp(enemy(1)), 1000);
    EXPECT_EQ(hp(enemy(3)), 900);
    EXPECT_TRUE(compiled(all)->isBreak);
    hero(1)->nowTars = list({ enemy(1) });
    hero(1)->getSkillBySID(9001).call<&Fight_Action_SkillDefault::checkAtkF>();
    EXPECT_EQ(hp(enemy(1)), 900) << "a blow that does not include him";

    // Of those who are struck at random, a skill that names no number strikes whom it must.
    const auto any = hero(1)->getSkillBySID(9001);
    EXPECT_EQ(any.call<&Fight_Action_SkillDefault::onGetRandomTars>(list({ enemy(1), enemy(3) }))->length(), 1);
}

TEST_F(Targets, AreChosenByTheWordsOfTheRules)
{
    buff(990001, R"({"持续方式":"永久","Name":"诅咒","异常状态":true})");
    skill(9002, R"({"Type":"攻击","范围":"单体","手选":true,"属性":"物理","攻击P":100})");
    // Hero 1 has 900 of 1000 hp and the curse, 4 has 200 of 1000, 6 has 90 of 100. A number
    // without a percent sign means points, so 95 finds 6. A comma of either width joins conditions
    // that the same hero must meet. A condition about oneself only permits the choice, which then
    // falls on the fewest hp. Words that are not understood choose nobody. For 随机, 0.5 points at
    // the middle one of three.
    const std::tuple<const char*, const char*, const char*> cases[] = { // the condition, the tie-break, whom it chooses
        { "无", "", "6" }, { "hp最少的敌人", "", "6" }, { "hp比例最少的敌人", "", "4" }, { "hp小于25%", "", "4" },
        { "hp小于60%多于2人", "", "" }, { "hp小于95", "", "6" }, { "顺序", "", "1" }, { "前排", "", "1" },
        { "中排", "", "4" }, { "后排", "", "6" }, { "有buff诅咒", "", "1" }, { "有buff诅咒，后排", "", "" },
        { "没有buff诅咒,中排", "", "4" }, { "自身有buff诅咒", "", "" }, { "自身hp大于50%", "", "6" },
        { "自身hp大于5000", "", "" }, { "有不良状态", "", "1" }, { "有不良状态多余2人", "", "" }, { "秒杀", "", "6" },
        { "物攻最高", "", "4" }, { "天时地利", "", "" }, { "无", "随机", "4" }
    };
    for (const auto& [condition, second, chosen] : cases) {
        start({ fighter(2, 3, {}, list({ 9002 })), fighter(1, 1, { { "hp", 900 }, { "hpMax", 1000 } }),
            fighter(1, 4, { { "hp", 200 }, { "hpMax", 1000 }, { "物攻", 120 } }),
            fighter(1, 6, { { "hp", 90 }, { "hpMax", 100 } }) });
        hero(1)->layBuff(990001);
        Random::feed({ 0, 0.5 });
        const Value choice = make<Fight_AI_ActionOne>(condition, 9002, 100, second)->onCheckF(enemy(3)->AI.get());
        EXPECT_EQ(slotsOf(choice["范围"]), chosen) << condition;
        // atoi makes 0 of "", so 点击 must be 0 when nobody is chosen.
        EXPECT_EQ(choice["点击"].integer(), std::atoi(chosen)) << condition;
        Random::seed(1);
    }
}
