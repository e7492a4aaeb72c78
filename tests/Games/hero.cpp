// Heroes: how the server's records change them, and what they are worth in a fight.

#include "Games/Models/ArmorModel.h"
#include "Games/Models/RoleModel.h"
#include "Games/Models/WeaponModel.h"
#include "StaticDatas/SData_Skills.h"
#include "StaticDatas/tables.h"
#include "object/json.h"
#include "shell/Config.h"
#include "warnings.h"

#include <gtest/gtest.h>

namespace {

// Holds a single hero without a screen or a player. Records go in through initRoleInfo, and what
// he is worth comes out of getFightRoleInfo.
class Hero : public testing::Test {
protected:
    Hero()
    {
        // Lines of the log are gathered, because some complaints show up nowhere else.
        Config::FunLog = [this](const Text& line) { log += line.string() + "\n"; };
        // The base of the sums below: hp 250.7 counts as 250 in a fight, and 物攻 is 100.
        role->initRoleInfo(parseJson(R"({"id":5,"baseid":811,"属性":{"hp":250.7,"物攻":100}})"));
    }
    // Tests replace tables and fill the skill table, so what lives for a run is dropped before the
    // next test starts.
    ~Hero() override { Statics::reset(Lifetime::Run); }

    // Gives the values for a fight as text, and checks on the way that working them out leaves the
    // hero's own values alone.
    std::string values(bool needBuffValue = false)
    {
        const std::string before = writeJson(role->DicValues);
        const Value record = role->getFightRoleInfo(needBuffValue);
        EXPECT_EQ(writeJson(role->DicValues), before) << "the hero stays as he is";
        return writeJson(record["属性"]);
    }

    Ref<RoleModel> role = make<RoleModel>();
    std::string log;
};

} // namespace

TEST_F(Hero, TakesWhatARecordHolds)
{
    struct Case {
        const char* info;
        const char* field;
        Value expected;
    };
    // The records are applied to the same hero one after another, and each touches only what it
    // names; this is why the name A of the first case is still there at the end. 主角 with 0 does
    // not take the mark away again. A job becomes a number from its character codes, weighted 1,
    // 10, 100 and so on: 28010 + 20154 * 10 = 229550 for 浪人. Seven characters exceed 32 bits, and
    // the sum wraps around.
    const Case cases[] = {
        { R"({"等级":4,"主角":1,"昵称":"A"})", "Lv", 4 },
        { R"({"主角":0})", "isMainRole", true },
        { R"({"所需经验":10,"下级经验":20})", "ExpNeed", 20 },
        { R"({"职业":"浪人"})", "job", 0x6D6A + 0x4EBA * 10 },
        { R"({"职业":"一一一一一一一"})", "job", static_cast<int>(0x4E00 * 1111111u) },
        { R"({"当前状态":{"hp":900,"hpMax":800}})", "getFightNowHP", 250 },
    };
    for (const Case& one : cases) {
        role->initRoleInfo(parseJson(one.info));
        // A field gives its value, a method gives a function, which has to be called first;
        // getFightNowHP is of that kind.
        const Value found = Value(role)[one.field];
        EXPECT_EQ(found.function() ? Value(role).call(one.field, {}) : found, one.expected) << one.info;
    }
    // The record claimed 900 of 800, but the hero's own hp of 250 is the limit.
    EXPECT_EQ(role->infoTemp["hp"], 250) << "never above the maximum";
    EXPECT_EQ(role->toText(), "RoleModel：A(nid=5,baseid=811,Rank=0)");
    EXPECT_EQ(role->getHeadIcon(), "img_Head_811");
}

TEST_F(Hero, WearsAndTakesOff)
{
    // Sends a record that holds equipment and nothing else.
    const auto change = [&](const char* equipment) {
        role->initRoleInfo(record({ { "装备", parseJson(equipment) } }));
    };
    change(R"({"武器":{"名称":"A"},"防具":{"1":{"名称":"B"},"3":{"名称":"C"}}})");
    // Held across the next change, to show that the same object gets the new name.
    const Ref<WeaponModel> weapon = role->DicEquipe["武器"].as<WeaponModel>();
    change(R"({"武器":{"名称":"D"}})");
    EXPECT_EQ(weapon->Name, "D") << "the piece changes in place";
    // Taking off is said with -1. A place that a record leaves out keeps its piece, so armor 3 is
    // still C after two records without it.
    change(R"({"武器":-1})");
    EXPECT_TRUE(role->DicEquipe["武器"].isAbsent());
    EXPECT_EQ(role->DicEquipe["防具"][3]["Name"], "C");
    // Taking off a weapon that is already gone must do no harm, and one record may remove one
    // piece of armor while it changes another.
    change(R"({"武器":-1,"防具":{"1":-1,"3":{"名称":"E"}}})");
    EXPECT_TRUE(role->DicEquipe["防具"][1].isAbsent());
    EXPECT_EQ(role->DicEquipe["防具"][3]["Name"], "E");
}

TEST_F(Hero, AddsValuesByTheirKind)
{
    role->DicValues = dictionary();
    // Each row adds to the result of the row before. 生命 lands under hp, so 5 and 2 make 7. A
    // percentage gets a key of its own and loses its fraction: 12.5% counts as 12, and 10% more
    // makes 22. Texts that are not numbers are joined.
    const std::tuple<const char*, Value, const char*> cases[] = {
        { "生命", 5, R"({"hp":5})" },
        { "hp", 2, R"({"hp":7})" },
        { "闪避", "12.5%", R"({"hp":7,"闪避%":12})" },
        { "闪避", "10%", R"({"hp":7,"闪避%":22})" },
        { "自身回复量_正", "吃货I", R"({"hp":7,"闪避%":22,"自身回复量_正":"吃货I"})" },
        { "自身回复量_正", "吃货II", R"({"hp":7,"闪避%":22,"自身回复量_正":"吃货I吃货II"})" },
    };
    for (const auto& [name, value, expected] : cases) {
        role->onChangeValues(name, value);
        EXPECT_EQ(writeJson(role->DicValues), expected) << name;
    }
    // The third argument sets the value instead of adding to it: 7 becomes 1, not 8.
    role->onChangeValues("hp", 1, true);
    EXPECT_EQ(role->getValues("hp"), 1);
    const Value table = parseJson(R"({"9":1})");
    // Tables are added key by key, 1 and 1 for skill 9, and the caller's table must not grow with
    // the hero's.
    role->onChangeValues("技能等级增加", table);
    role->onChangeValues("技能等级增加", parseJson(R"({"9":1,"8":2})"));
    EXPECT_EQ(writeJson(role->getValues("技能等级增加")), R"({"9":2,"8":2})");
    EXPECT_EQ(writeJson(table), R"({"9":1})") << "a copy is kept";
    // A missing value counts as 0 unless the caller asks to be told that it is absent.
    EXPECT_EQ(role->getValues("x"), 0);
    EXPECT_TRUE(role->getValues("x", false).isAbsent());
}

TEST_F(Hero, IsWorthMoreWithEquipmentGemsAndLevels)
{
    expectWarning("无法加成的【等级加成属性】=法力");
    EXPECT_EQ(values(), R"({"hp":250,"物攻":100,"hpMax":250})");

    // The inner keys are the number of pieces worn. The hero wears two of set 4, so he gets the
    // 10% and not the 1000 for three.
    tables::replace("SData_Set", parseJson(R"({"4":{"效果":{"2":{"物攻":"10%"},"3":{"物攻":1000}}}})"));
    tables::replace("SData_Misc", parseJson(R"({"501":{"效果":{"生命":50}}})"));
    // Two of the three gems 501 count, in groups 1 and 2, which lifts hp from 250 to 350; -1, null
    // and group 9 add nothing.
    role->initRoleInfo(parseJson(R"({"等级":3,"主角":1,"宝石":{"1":[501,-1],"2":{"0":null,"1":501},"9":[501]},
        "装备":{"武器":{"套装":4,"基础属性":{"物攻":50},"附加属性":{"buff描述1":"x"},"buff":{"1":{}}},
                "防具":{"2":{"部位":2,"套装":4,"附加属性":{"属性随等级加成":{"物攻":2.5,"法力":1}},"buff":{"2":{}}}}}})"));
    const Value record = role->getFightRoleInfo();
    // 物攻 is 100 + 50 = 150. The bonus of 2.5 a level makes 7.5 at level 3 and is cut to 7 percent,
    // giving 160.5; the set adds 10% of that, cut to 16.
    EXPECT_EQ(writeJson(record["属性"]), R"({"hp":350,"物攻":176.5,"hpMax":350,"主角":true})")
        << "150 and 7 percent for the levels, then 16 for the set";
    EXPECT_EQ(writeJson(record["武器buff"]) + writeJson(record["防具buff2"]), R"({"1":{}}{"2":{}})");
    EXPECT_NE(log.find("无法加成的【等级加成属性】=法力"), std::string::npos);

    // A comparison puts the new weapon in the place of the old one: (100 + 100) * 1.07 = 214. Just
    // one piece of the set is left then, too few for its bonus.
    const Ref<WeaponModel> better = make<WeaponModel>(1);
    better->setInfo(parseJson(R"({"基础属性":{"物攻":100}})"));
    const Value compared = role->getFightRoleInfoWithEquip(list({ better }));
    EXPECT_EQ(compared["属性"]["物攻"], 214) << "without the set";
    // The hero still wears his old weapon after the comparison.
    EXPECT_EQ(role->DicEquipe["武器"]["dicBaseValue"]["物攻"], 50);

    role->initRoleInfo(parseJson(R"({"装备":{"武器":-1,"防具":{"2":{"套装":0,"基础属性":{"物攻":7}}}},"等级":0})"));
    const Ref<ArmorModel> other = make<ArmorModel>(1);
    other->setInfo(parseJson(R"({"部位":2,"基础属性":{"物攻":9}})"));
    EXPECT_EQ(role->getFightRoleInfoWithEquip(list({ other }))->get("属性")["物攻"], 109)
        << "the piece in that place counts, too, since its record does not tell where it is worn";
}

TEST_F(Hero, ListsItsSkillsInTheOrderOfTheFight)
{
    SData_Skills::getInstance()->Dic
        = parseJson(R"({"3001":{"Name":"普攻"},"201":{"Type":"攻击"},"1001":{"Type":"攻击"},
        "5":{"Type":"被动"},"6":{"Type":"攻击"},"7":{"Type":"攻击"}})");
    // Skill 1001 has level 2 and one more from the values. Skill 6 is equipped but at level 0, and
    // skill 7 is known but not equipped, so neither goes into the fight; 5 is passive and needs no
    // equipping.
    role->initRoleInfo(parseJson(R"({"拥有技能":{"201":1,"1001":{"等级":2},"3001":1,"5":1,"6":0,"7":1},
        "装备技能":[201,1001,6],"属性":{"技能等级增加":{"1001":1}}})"));
    const auto order = [&] {
        std::string ids;
        // The named record keeps the list alive during the loop, since the Ref within the range
        // expression may be gone by then.
        const Value record = role->getFightRoleInfo();
        for (const Value& skill : *record["技能"].to<Ref<List>>())
            ids += (skill["id"].toText() + ":" + skill["lv"].toText() + " ").string();
        return ids;
    };
    EXPECT_EQ(order(), "3001:1 1001:3 201:1 5:1 ");
    tables::replace("SData_Other", parseJson(R"({"技能排序":[5,1001]})"));
    EXPECT_EQ(order(), "5:1 201:1 1001:3 3001:1 ");
    // Without a list of equipped skills there is no such choice, and skill 7 comes along; 6 stays
    // out because of its level.
    role->Arr_SkillEquip = nullptr;
    EXPECT_EQ(order(), "5:1 7:1 201:1 1001:3 3001:1 ");
}

TEST_F(Hero, CountsPermanentBuffsWhereTheyAreShown)
{
    // Only buffs marked 必定 may count in the values that are shown. Buff 2 is there to spoil the
    // sum by 1000 if it were taken.
    tables::replace("SData_Buff", parseJson(R"({
        "1":{"属性":{"物攻":"10%"},"生效条件":"必定"}, "2":{"属性":{"物攻":1000},"生效条件":"概率"},
        "3":{"属性":{"物攻":5},"生效条件":"必定"}})"));
    tables::replace("SData_Trait", parseJson(R"({"11":{"buff":[1,2],"怒气上限":10}})"));
    SData_Skills::getInstance()->Dic = parseJson(R"({"9":{"Type":"被动","自身buff":3}})");
    role->initRoleInfo(parseJson(R"({"特质":{"正面":{"11":{}}},"拥有技能":{"9":1},
        "装备":{"武器":{"buff":{"3":{"dic_values":{"物攻":20}}}}}})"));
    EXPECT_EQ(values(false), R"({"hp":250,"物攻":100,"hpMax":250,"怒气上限":10})");
    // The passive skill gives 5 and the weapon's own buff 20, not the 5 of its table: 125. The
    // trait adds 10% of that, cut to 12, which makes 137. 怒气上限 belongs to the trait itself and
    // counts without buffs, too.
    EXPECT_EQ(values(true), R"({"hp":250,"物攻":137,"hpMax":250,"怒气上限":10})");
    EXPECT_EQ(writeJson(role->getFightRoleInfo()->get("特质")), "[11]");
}

TEST_F(Hero, KeepsItsStateBetweenFights)
{
    // The current hp comes from the state of the last fight, the maximum still from the hero's
    // values.
    role->initRoleInfo(parseJson(R"({"当前状态":{"hp":90,"buff":[{"ID":1}]}})"));
    const Value record = role->getFightRoleInfo();
    EXPECT_EQ(record["属性"]["hp"], 90);
    EXPECT_EQ(record["属性"]["hpMax"], 250);
    EXPECT_EQ(record["上次buff"], role->infoTemp["buff"]) << "the same list";
    role->infoTemp.set("buff", list());
    // Asking for the record also removes an empty list of buffs from the state, so the check below
    // depends on this call.
    EXPECT_TRUE(Value(role->getFightRoleInfo())["上次buff"].isAbsent());
    EXPECT_FALSE(role->infoTemp.has("buff"));
    // A lost state is built anew at full health.
    role->infoTemp = nullptr;
    role->onRefreshTempInfos();
    EXPECT_EQ(writeJson(role->infoTemp), R"({"hp":250,"hpMax":250})");
    role->destroyF();
    EXPECT_EQ(role->getFightNowHP(), 0) << "a window may still show him";
}
