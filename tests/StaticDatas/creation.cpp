#include "StaticDatas/SData_Buff.h"
#include "StaticDatas/SData_Skills.h"
#include "fixture.h"

TEST_F(Tables, KnowsTheLevelsOfASkill)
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

TEST_F(Tables, DispelsByTheTablesSetting)
{
    EXPECT_EQ(SData_Buff::get解除衰减(), 0.5);
    SData_Buff::getInstance()->Dic.set("配置", record({ { "解除衰减", 0.25 } }));
    EXPECT_EQ(SData_Buff::get解除衰减(), 0.25);
    tables::replace("SData_Buff", record());
    EXPECT_EQ(SData_Buff::get解除衰减(), 0.5);
}
