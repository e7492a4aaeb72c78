#include "engine/base/Util.h"
#include "engine/server/RoleInfo.h"
#include "engine/sprites/ai/QAI.h"
#include "engine/sprites/persons.h"
#include "object/serial.h"

namespace {

struct DataOfPersons : Persons {
    DataOfPersons()
    {
        const auto table = [&](const char* name, const char* json) {
            put("res/vmserver/" + std::string(name) + ".jobj", serialize(parseJson(json)));
        };
        table("jinengbiao", R"({"怪物技能":{"bite":{"id":"7","action":"b","level":1,"act":"轻拳"}}})");
        table("guaiwuNPCbiao", R"({"怪物表":{"wolf":[{"hp":"240","group":"怪物","skill":"bite","cd":800,
            "action":"轻拳|重拳","actionCD":"1200"}]}})");
        table("renwushujubiao", R"({"刺客":{"5":[{"atk":28}]}})");
        table("wuqizhuangbeibiao", R"({"1001":{"name":"刀","e1":"g"},"effectGroup":{"g":[{"eId":"sharp"}]}})");
    }
};

} // namespace

TEST_F(DataOfPersons, ComeFromTheTables)
{
    const Ref<BasicPerson> wolf = fighter(R"({"待机":{},"轻拳":{},"重拳":{}})"), other = fighter(R"({"待机":{}})");
    wolf->fightDataId("wolf");
    other->fightDataId("nobody");
    device.step(20);
    EXPECT_EQ(wolf->hp, 240);
    EXPECT_EQ(wolf->group, "怪物");
    EXPECT_EQ(wolf->getAi()->skillCD, 800);
    EXPECT_EQ(wolf->getAi()->actionArr.size(), 2u);
    EXPECT_EQ(wolf->skillActionObj->get("b")[0]["act"], "轻拳");
    EXPECT_EQ(other->hp, 100);
    EXPECT_FALSE(other->ai);
}

TEST_F(DataOfPersons, AreMadeForTries)
{
    Util::pluginObj->set("getSkillObject", Function([](const Value& id, const Value& level) {
        return record({ { "id", id }, { "level", level }, { "action", "c" }, { "act", "轻拳" } });
    }));
    const Ref<BasicPerson> person = fighter(R"({"待机":{}})");
    person->setDebugInfo("job:2;lv:5;e1:1001;extra:3", "101:2");
    device.step(20);
    const Value data = person->fightData();
    EXPECT_EQ(data["uo"]["atk"], 28);
    EXPECT_EQ(data["eo"][1]["data"]["name"], "刀");
    EXPECT_EQ(data["eo"][1]["info"]["e1"], "sharp");
    EXPECT_EQ(data["eo"].as<Map>()->size(), 1);
    EXPECT_EQ(person->skillActionObj->get("c")[0]["level"], "2");
    EXPECT_EQ(RoleInfo::getInstance()->job(), 2);
    EXPECT_EQ(RoleInfo::getInstance()->level(), 5);
}
