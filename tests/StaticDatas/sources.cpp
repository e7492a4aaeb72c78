// The sources of a table's data: what is built in, what an update stored, what the server sends.

#include "StaticDatas/SData_Buff.h"
#include "StaticDatas/SData_IP.h"
#include "StaticDatas/SData_Skills.h"
#include "StaticDatas/tables.h"
#include "assets/VertionVo.h"
#include "device/hand/hand_device.h"
#include "fixture.h"
#include "warnings.h"

class StoredTables : public Tables {
protected:
    StoredTables() { Config::VerMain = 5.1; }

    void store(const char* name, double version, const Value& data)
    {
        VertionVo::getInstance()->changeDataSource(name, data);
        VertionVo::getInstance()->changeVertion(name, version);
    }

    HandDevice device;
};

TEST_F(Tables, HoldWhatIsBuiltInOrNothing)
{
    int count = 0;
    for (Class* type : Class::all()) {
        if (!type->name.starts_with("SData_") || !type->findStatic("getInstance"))
            continue;
        ++count;
        const Value table = Value(type).call("getInstance", {});
        EXPECT_EQ(table, Value(type).call("getInstance", {})) << type->name;
        const Value data = table[table.has("Arr") ? "Arr" : "Dic"];
        const bool isEmpty
            = type->name == "SData_Trait" || type->name == "SData_Assistance" || type->name == "SData_Activity";
        EXPECT_EQ(data.isAbsent(), isEmpty) << type->name;
    }
    EXPECT_EQ(count, 33);
    EXPECT_EQ(SData_Buff::getInstance()->Dic["300401"]["属性"]["伤害加成"], 15);
    EXPECT_EQ(SData_Faces::getInstance()->Dic[1007]["缩放"], 1.15);
    EXPECT_TRUE(SData_Trait::getInstance()->Dic["医院"]["锁定券"].isAbsent());
    EXPECT_EQ(takeLog(), Lines());
}

TEST_F(Tables, ShareOneTextForEachWord)
{
    // Equal words share a text, so that the key, which the fight compares, is looked up once for the whole table.
    const Value rows = SData_Buff::getInstance()->Dic;
    EXPECT_EQ(rows[130201]["生效时间"].text().characters(), rows[600105]["生效时间"].text().characters());
    EXPECT_EQ(rows[130201]["生效时间"].to<Key>(), SData_Buff::BuffCheckType_BuffStart);
}

TEST_F(StoredTables, TakeThePlaceOfBuiltInOnes)
{
    const Value replacement = record({ { "1", "new" } });
    const std::tuple<const char*, double, bool> cases[] = { // table, stored version, taken
        { "SData_Item", 5.1, true }, { "SData_Town", 5, false }, { "SData_IP", 0.5, true }, { "SData_Trait", 6, true },
        { "SData_Assistance", 5, false }, { "SData_7Day", 6, false }, { "SData_Other", 6, false },
        { "SData_SkillStudy", 6, false }
    };
    for (const auto& [name, version, isTaken] : cases)
        store(name, version, replacement);
    for (const auto& [name, version, isTaken] : cases)
        EXPECT_EQ(Value(Class::named(name)).call("getInstance", {})["Dic"][1] == "new", isTaken) << name;
    EXPECT_EQ(takeLog(), Lines());

    store("SData_Skills", 6, replacement);
    EXPECT_EQ(SData_Skills::getInstance()->Dic[1], "new");
    EXPECT_EQ(takeLog(), Lines{ "使用网络Skill" });
}

TEST_F(StoredTables, AreDoneWithoutWhenTheirFileIsLost)
{
    expectWarning("更新的资源无法读取");
    store("SData_Shop", 6, nullptr);
    store("SData_IP", 6, nullptr);
    EXPECT_TRUE(SData_Shop::getInstance()->Dic.as<Map>());
    EXPECT_EQ(SData_IP::getInstance()->getNowPort(), 53000);
}

TEST_F(Tables, AreReplacedByTheServer)
{
    expectWarning("未处理的");
    expectWarning("SData_Strings");
    const std::tuple<const char*, const char*, const char*> cases[] = { // the server's name, class, field
        { "SData_PlayerJob", "SData_PlayerJob", "Dic" }, { "SData_Misc", "SData_Item", "Dic" },
        { "SData_Item", "SData_Item", "Dic" }, { "SData_Gemstone", "SData_CreatGem", "Dic" },
        { "SData_Dungeon", "SData_Mission", "Dic" }, { "SData_LoginReward", "SData_7Day", "Dic" },
        { "SData_Tips", "SData_Tips", "Arr" }, { "SData_Achieve", "SData_Achieve", "Arr" },
        { "SData_Activity", "SData_Activity", "Arr" }, { "SData_ActivityGoods", "SData_Activity", "Dic_goods" },
        { "SData_MonthCard", "SData_Activity", "Dic_monthCard" }, { "SData_Buff", "SData_Buff", "Dic" }
    };
    for (const auto& [name, table, field] : cases) {
        const Value data = dictionary();
        tables::replace(name, data);
        EXPECT_EQ(Value(Class::named(table)).call("getInstance", {})[field], data) << name;
    }
    EXPECT_EQ(takeLog(), Lines());

    for (const char* name : { "SData_Nothing", "Config", "SData_.Config", "SData_Strings" })
        tables::replace(name, 5);
    EXPECT_EQ(takeLog(),
        (Lines{ "未处理的3指令修改静态数据：SData_Nothing", "未处理的3指令修改静态数据：Config",
            "未处理的3指令修改静态数据：SData_.Config", "3指令修改静态数据报错：SData_Strings" }));
}

TEST_F(Tables, ReportAMissingEntryOnce)
{
    expectWarning("SData_Trait没有数据");
    tables::replace("SData_Trait", record({ { 101, record({ { "名称", "警惕" } }) } }));
    EXPECT_EQ(SData_Trait::entry(101)["名称"], "警惕");
    EXPECT_TRUE(SData_Trait::entry(205)["名称"].text().isEmpty());
    EXPECT_TRUE(SData_Trait::entry(205).isAbsent());
    EXPECT_EQ(takeLog(), Lines{ "SData_Trait没有数据：205" });
}

TEST_F(StoredTables, KnowTheServersAddresses)
{
    const std::pair<const char*, int> ports[]
        = { { "AND", 53000 }, { "IOS", 53000 }, { "WIN", 53000 }, { "H5", 53001 } };
    for (const auto& [device, port] : ports) {
        Config::MainDevice = device;
        EXPECT_EQ(SData_IP::getInstance()->getNowPort(), port) << device;
    }
    EXPECT_TRUE(SData_IP::getInstance()->Dic["支付回调"].isAbsent());

    Statics::reset(Lifetime::Run);
    Config::MainDevice = "易接";
    store("SData_IP", 1, record({ { "ip", "10.0.0.1" }, { "端口2", 80 } }));
    const Value addresses = SData_IP::getInstance()->Dic;
    addresses.set("ip", "10.0.0.2");
    EXPECT_EQ(addresses["支付回调"], "http://10.0.0.1:80/1sdk_pay");
    EXPECT_EQ(addresses["登陆回调"], "http://10.0.0.1:80/1sdk_login");
}
