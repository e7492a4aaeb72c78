// Buffs, skills and equipment made from rows.

#include "StaticDatas/SData_Armor.h"
#include "StaticDatas/SData_Buff.h"
#include "StaticDatas/SData_Skills.h"
#include "StaticDatas/SData_Weapon.h"
#include "fixture.h"
#include "object/json.h"
#include "stand_ins.h"
#include "warnings.h"

class Creation : public Tables {
protected:
    static void SetUpTestSuite() { registerStandIns(); }
};

TEST_F(Creation, GivesABuffWhatItNeeds)
{
    expectWarning("没有该buff");
    const Value holder = record(), from = record(), info = record();
    const Value row = parseJson(R"({"ID":7,"class":"Fight_Buff_Probe"})");
    SData_Buff::getInstance()->Dic.set(7, row);
    const Value buff = SData_Buff::getBuffByID("7", holder, from, info);
    for (const auto& [index, given] :
        { std::pair(0, holder), std::pair(1, row), std::pair(2, from), std::pair(3, info) })
        EXPECT_EQ(buff["arguments"][index], given) << index;
    EXPECT_TRUE(SData_Buff::getBuffByID(130201, nullptr, nullptr)) << "a row without a class is a plain buff";
    EXPECT_TRUE(SData_Buff::getBuffByID(nullptr, nullptr, nullptr)) << "there is a row for null";
    EXPECT_EQ(takeLog(), Lines());

    EXPECT_FALSE(SData_Buff::getBuffByID(140601, holder, from));
    EXPECT_EQ(takeLog(), Lines{ "没有该buff:140601" });
}

TEST_F(Creation, TakesOnlyClassesOfItsKindFromARow)
{
    expectWarning("初始化【Config】类失败！不是Fight_B");
    expectWarning("初始化【Games.Fights.Config】");
    expectWarning("初始化【Fight_Action_Probe】类");
    expectWarning("初始化【Nothing】类失败！不是Fight_");
    expectWarning("初始化【");
    expectWarning("初始化【Fight_Buff_Probe】类失败");
    expectWarning("创造技能");
    for (const char* name : { "Config", "Games.Fights.Config", "Fight_Action_Probe", "Nothing" }) {
        SData_Buff::getInstance()->Dic.set(7, record({ { "class", name } }));
        EXPECT_FALSE(SData_Buff::getBuffByID(7, nullptr, nullptr)) << name;
        EXPECT_EQ(takeLog().size(), 1) << name;
    }
    EXPECT_FALSE(SData_Buff::getBuffByID(2, nullptr, nullptr)) << "this row tells columns, not a buff";
    SData_Skills::getInstance()->Dic.set(7, record({ { "class", "Fight_Buff_Probe" } }));
    EXPECT_FALSE(SData_Skills::creatSkillF(nullptr, 7, 1));
    EXPECT_EQ(takeLog().back(), "创造技能：7失败");
}

TEST_F(Creation, AppliesARowToASkillOfTheRightLevel)
{
    expectWarning("创造技能");
    const Value fighter = record();
    const Value row = parseJson(R"({"ID":7,"class":"Fight_Action_Probe"})");
    SData_Skills::getInstance()->Dic.set(7, row);
    const Value skill = SData_Skills::creatSkillF(fighter, 7, 3);
    EXPECT_EQ(skill["arguments"]["length"], 1);
    EXPECT_EQ(skill["arguments"][0], fighter);
    EXPECT_EQ(skill["applied"][0], 3) << "the level is known before the row is read";
    EXPECT_EQ(skill["applied"][1], row);

    EXPECT_FALSE(SData_Skills::creatSkillF(fighter, 9999, 1));
    EXPECT_EQ(takeLog(), Lines{ "创造技能：9999失败，没有数据" });
}

TEST_F(Creation, KnowsTheLevelsOfASkill)
{
    const std::pair<int, int> highest[] = { { 3001, 1 }, { 3002, 6 }, { 1105, 4 }, { 54003, 2 } };
    for (const auto& [id, lv] : highest)
        EXPECT_EQ(SData_Skills::getMaxLv(SData_Skills::getInstance()->Dic[id]), lv) << id;
    const std::tuple<int, int, const char*, Value> cases[] = { // id, level, field, what the level makes of it
        { 3002, 0, "攻击P", undefined }, { 3002, 1, "攻击P", undefined }, { 3002, 2, "攻击P", 145 },
        { 3002, 9, "目标buff", 130206 }, { 1105, 6, "自身buff", 100506 }, { 3001, 5, "攻击P", undefined }
    };
    for (const auto& [id, lv, field, value] : cases)
        EXPECT_EQ(SData_Skills::getLevelChanges(SData_Skills::getInstance()->Dic[id], lv)[field], value)
            << id << " " << lv;
}

TEST_F(Creation, DispelsByTheTablesSetting)
{
    EXPECT_EQ(SData_Buff::get解除衰减(), 0.5);
    SData_Buff::getInstance()->Dic.set("配置", record({ { "解除衰减", 0.25 } }));
    EXPECT_EQ(SData_Buff::get解除衰减(), 0.25);
    tables::replace("SData_Buff", record());
    EXPECT_EQ(SData_Buff::get解除衰减(), 0.5);
}

TEST_F(Creation, MakesEquipmentThatNobodyOwns)
{
    const char* rows = R"({"7":{"Name":"长剑","品质":2,"属性":{"4":{"物攻":100}}}})";
    tables::replace("SData_Weapon", parseJson(rows));
    tables::replace("SData_Armor", parseJson(rows));
    const Value weapon = SData_Weapon::creatBaseWeaponModel(7, 4);
    const Value armor = SData_Armor::creatBaseArmor(7, 4);
    EXPECT_EQ(weapon["rank"], 2) << "the row's quality wins";
    EXPECT_EQ(armor["rank"], 4);
    EXPECT_EQ(weapon["Name"], "长剑");
    EXPECT_EQ(weapon["baseID"], 7);
    EXPECT_EQ(weapon["dicBaseValue"], SData_Weapon::getInstance()->Dic[7]["属性"][4]) << "the table's own";
    EXPECT_TRUE(Value(SData_Weapon::creatBaseWeaponModel(7, 5))["dicBaseValue"].isAbsent());

    const Value unknown = SData_Armor::creatBaseArmor(8, 3);
    EXPECT_EQ(unknown["rank"], 3);
    EXPECT_TRUE(unknown["Name"].isAbsent());
}
