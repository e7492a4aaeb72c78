// What tables answer besides their rows.

#include "StaticDatas/SData_CreatGem.h"
#include "StaticDatas/SData_Default.h"
#include "StaticDatas/SData_EventNames.h"
#include "StaticDatas/SData_Identify.h"
#include "StaticDatas/SData_Mission.h"
#include "StaticDatas/SData_RolePiece.h"
#include "StaticDatas/SData_Strings.h"
#include "fixture.h"
#include "object/json.h"
#include "warnings.h"

TEST_F(Tables, PriceTheIdentificationByLevelAndQuality)
{
    const std::tuple<int, int, int> cases[] = { // level, quality, price
        { 0, 3, 0 }, { -1, 3, 0 }, { 1, 3, 3000 }, { 5, 3, 3000 }, { 6, 3, 3100 }, { 10, 1, 1100 }, { 12, 5, 5100 },
        { 5, 6, 0 }
    };
    for (const auto& [level, quality, price] : cases)
        EXPECT_EQ(SData_Identify::getPrice(record({ { "lv", level }, { "rank", quality } })), price) << level;
    tables::replace("SData_Identify", parseJson(R"({"100":{"1":7},"20":{"1":5}})"));
    EXPECT_EQ(SData_Identify::getPrice(record({ { "lv", 21 }, { "rank", 1 } })), 7) << "levels are ordered as numbers";
    tables::replace("SData_Identify", nullptr);
    EXPECT_EQ(SData_Identify::getPrice(record({ { "lv", 5 }, { "rank", 3 } })), 0);
}

TEST_F(Tables, FindByWhatARowHolds)
{
    EXPECT_EQ(SData_CreatGem::getInstance()->getTypeByBaseID(6), "类型");
    EXPECT_FALSE(SData_CreatGem::getInstance()->getTypeByBaseID(7));
    EXPECT_EQ(SData_Mission::getNameByID(1001), "1");
    EXPECT_EQ(SData_Mission::getNameByID(2), "") << "dungeon 2 stands among the levels that open dungeons";
    tables::replace("SData_Dungeon", nullptr);
    EXPECT_EQ(SData_Mission::getNameByID(1001), "");
}

TEST_F(Tables, ValueTheFragmentsOfHeroes)
{
    const Value hero = record({ { "Rank", 2 }, { "Star", 4 } });
    const Value pieces = record({ { "baseID", 301 }, { "Num", 4 } });
    EXPECT_EQ(SData_RolePiece::getNeedExp(hero), -1);
    EXPECT_EQ(SData_RolePiece::getExpFromGameObj(pieces), 0);
    EXPECT_EQ(SData_RolePiece::getGoldFromExp(7), 0);
    EXPECT_TRUE(SData_RolePiece::getAllIDtoRole(811).isAbsent());

    tables::replace("SData_RolePiece", parseJson(R"({"所需经验":{"2":{"3":90,"4":120}},"碎片经验":{"301":25},
        "经验金币消耗比":1.5,"适用范围":{"811":[812]}})"));
    EXPECT_EQ(SData_RolePiece::getNeedExp(hero), 120);
    EXPECT_EQ(SData_RolePiece::getNeedExp(hero, 3), 90);
    EXPECT_EQ(SData_RolePiece::getNeedExp(hero, 5), -1);
    EXPECT_EQ(SData_RolePiece::getExpFromGameObj(pieces), 100);
    EXPECT_EQ(SData_RolePiece::getExpFromGameObj(nullptr), 0);
    EXPECT_EQ(SData_RolePiece::getGoldFromExp(7), 10);
    EXPECT_EQ(SData_RolePiece::getAllIDtoRole(811)[0], 812);
}

TEST_F(Tables, ShowValuesAndRewards)
{
    expectWarning("SData_Default没有数据");
    EXPECT_TRUE(SData_Default::isNeet百分比("暴击率"));
    EXPECT_FALSE(SData_Default::isNeet百分比("物攻"));
    EXPECT_EQ(SData_Default::getShowValueName("hp"), "生命");
    EXPECT_EQ(SData_Default::getShowValueName("物攻"), "物攻");
    const Value rewards = parseJson(R"([{"type":"文字","内容":"恭喜"},{"type":"道具"},{"type":"金币","数量":100}])");
    EXPECT_EQ(SData_Default::get奖励文字(rewards.as<List>()), "恭喜，，金币 x100");

    tables::replace("SData_Default", record());
    EXPECT_FALSE(SData_Default::isNeet百分比("暴击率"));
    EXPECT_EQ(SData_Default::getShowValueName("hp"), "hp");
    EXPECT_EQ(takeLog(), (Lines{ "SData_Default没有数据：百分比属性", "SData_Default没有数据：属性名转化" }));
}

TEST_F(Tables, NameGiftsAndFillInAlerts)
{
    const Value gifts = parseJson(R"([{"Type":"金币","Num":500},{"Type":"武器","Num":1},{"Type":"武器","Num":1,
        "wea":{"Name":"长剑"}},{"Type":"道具","Num":2,"item":{"Name":"面包"}},{"Type":"月卡","Num":1}])");
    EXPECT_EQ(SData_Strings::getStringByGiftArray(gifts.as<List>()), "金币 x500\n\n长剑\n面包 x2\n");
    EXPECT_EQ(SData_Strings::getStringByGiftArray(list()), "");

    EXPECT_EQ(SData_Strings::getAlertString(SData_Strings::Alert_探索值解锁, list({ 5 })), "解锁需要探索等级5!");
    const std::tuple<const char*, Ref<List>, const char*> cases[] = { { "a$b$c", list({ 1 }), "a1bc" },
        { "a$b$c", nullptr, "abc" }, { "a$", list({ 1, 2, 3 }), "a12" }, { "", list({ nullptr }), "" } };
    for (const auto& [text, values, expected] : cases)
        EXPECT_EQ(SData_Strings::getAlertString(text, values), expected) << text;
}

TEST_F(Tables, OfferTheirWordsToScripts)
{
    const std::tuple<const char*, const char*, const char*> cases[]
        = { { "SData_Strings", "SWF_大厅", "SWF_Hall" }, { "SData_Strings", "Alert_重连", "重连" },
              { "SData_EventNames", "Lobby_进入", "大厅_进入" }, { "SData_Buff", "TypeEffect_stop", "无法行动" },
              { "SData_Skills", "TypeArea_SPE_MFB", "特殊_中前后单体" }, { "SData_AI", "Tar_CanKill", "秒杀" } };
    for (const auto& [table, name, word] : cases)
        EXPECT_EQ(Value(Class::named(table))[name], word) << name;
}
