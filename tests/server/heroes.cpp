// What the town does for heroes: recruits, skills, stars, traits, gems and seats.

#include "server/served.h"

#include "Games/Models/WeaponModel.h"
#include "server/traits.h"

namespace {

class Heroes : public Served {
protected:
    Heroes() : Served("1201") // Five heroes; 1 is the main one, 2 a berserker in front.
    {
        account().values->set("gold", 100000);
        account().values->set("钻石", 1000);
    }
    // Puts the things into the next slot by a message of the server, so that the player's side
    // learns of them as well. The first call fills slot 46 with the id 946, the second slot 47.
    // Tests that need the slot use these numbers or last.
    void give(int item, int count)
    {
        ++last;
        server.tell(R"(change {"修改背包":{")" + std::to_string(last) + R"(":{"类型":"道具","内容":{"id":)"
            + std::to_string(900 + last) + R"(,"baseid":)" + std::to_string(item) + R"(,"数量":)"
            + std::to_string(count) + "}}}}");
        device.step(2);
    }
    int last = 45; // Slots that are free.
};

} // namespace

TEST_F(Heroes, StrangersJoinForTicketsOrForFree)
{
    report<CMD102>(R"({"操作":"点击酒馆"})");
    EXPECT_EQ(player->Dic_酒馆["总招募券2"], 0);
    const Value first = ask<CMD102>(R"({"操作":"单抽","类型":"基础"})"); // The first visit is free.
    const Ref<RoleModel> guest = player->getRoleModelByNetID(first["佣兵"][0].integer());
    // Ends the test here if there is no guest, since the next lines read from him.
    ASSERT_TRUE(guest);
    EXPECT_TRUE(guest->baseID == 822 && guest->Lv == 4 && guest->Name != "宗一")
        << "two levels below, with a free name";
    EXPECT_EQ(refusal<CMD102>(R"({"操作":"单抽","类型":"基础"})"), "招募券不足！");
    EXPECT_EQ(refusal<CMD102>(R"({"操作":"购买","类型":"基础","数量":10})"), "");
    // Ten tickets cost 8000 of the 100000 gold.
    EXPECT_TRUE(player->金币 == 92000 && player->Dic_酒馆["总招募券"] == 10);
    EXPECT_EQ(ask<CMD102>(R"({"操作":"十连","类型":"基础"})")["佣兵"].to<Ref<List>>()->length(), 10);
    EXPECT_EQ(player->Dic_酒馆["总招募券"], 0);
    // Five from the start, one from the free visit and ten at once.
    EXPECT_EQ(player->roles().size(), 16u);
    // With 30 steps to a second this is an hour and one second, just beyond the wait for the next
    // free visit.
    device.step(30 * 3601);
    EXPECT_EQ(refusal<CMD102>(R"({"操作":"单抽","类型":"基础"})"), "") << "an hour later";
    // A free time far in the future would shut him out for years. The visit must bring it back, so
    // that an hour is enough again.
    account()["酒馆"]["免费时间"].set("基础", "2099-01-01 00:00:00"); // His clock was once ahead.
    report<CMD102>(R"({"操作":"点击酒馆"})");
    device.step(30 * 3601);
    EXPECT_EQ(refusal<CMD102>(R"({"操作":"单抽","类型":"基础"})"), "");
    EXPECT_EQ(account()["任务"]["102"]["进度"], "未领取");
}

TEST_F(Heroes, SkillsCostBooksAndHaveTheirLimits)
{
    // Hero 2 is the pupil in both helpers; they return the reason for a refusal, or an empty text
    // on success.
    const auto study = [this](int skill) {
        return refusal<CMD114>(R"({"操作":"学习","佣兵id":2,"技能id":)" + std::to_string(skill) + "}");
    };
    const auto carry = [this](int skill, const char* what) {
        return refusal<CMD114>(
            std::string(R"({"操作":")") + what + R"(","佣兵id":2,"技能id":)" + std::to_string(skill) + "}");
    };
    const Ref<RoleModel> role = player->getRoleModelByNetID(2);
    EXPECT_EQ(study(5002), "该佣兵不会这个技能！");
    EXPECT_EQ(study(1001), "该技能已无法升级！") << "the normal attack";
    EXPECT_EQ(carry(1004, "装备"), "请先学习这个技能！");
    // The books he has at the start are enough for this one step, which is why the next request
    // fails.
    EXPECT_EQ(study(1004), "");
    EXPECT_EQ(study(1004), "技能书不足！");
    EXPECT_EQ(carry(1004, "装备"), "");
    // A newly carried skill goes to the end, and taking one off closes the gap without changing
    // the order of the others.
    EXPECT_EQ(writeJson(role->Arr_SkillEquip), "[1001,1002,1003,1004]");
    EXPECT_EQ(carry(1002, "卸下"), "");
    EXPECT_EQ(writeJson(role->Arr_SkillEquip), "[1001,1003,1004]");
    EXPECT_EQ(carry(1014, "装备"), "被动技能不需要携带！");
    // With 20 books the last refusal can't come from a lack of them: after three steps in all the
    // skill is at its limit.
    give(304, 20);
    EXPECT_EQ(study(1004), "");
    EXPECT_EQ(study(1004), "");
    EXPECT_EQ(study(1004), "该技能已无法升级！") << "for this hero";
}

TEST_F(Heroes, StarsBringStrengthAndAHabit)
{
    const Ref<RoleModel> role = player->getRoleModelByNetID(2);
    // Taken before the star, as the check below compares with it. The star adds 6 percent, rounded
    // down: 1234 would become 1308.
    const int life = role->getValues("hp").integer();
    EXPECT_EQ(refusal<CMD116>(R"({"操作":"升星","佣兵id":2})"), "魔晶不足！");
    give(601, 20);
    const Value offer = ask<CMD116>(R"({"操作":"升星","佣兵id":2})")["获得特质"];
    EXPECT_EQ(role->Star, 2);
    EXPECT_EQ(role->getValues("hp").integer(), life * 106 / 100);
    // Only an offered trait can be kept; the second of the offer is then accepted.
    EXPECT_EQ(refusal<CMD116>(R"({"操作":"特质","保留":true,"佣兵id":2,"特质id":50013})"), "不能选择这个特质！");
    const std::string id = offer[1].toText().string();
    EXPECT_EQ(refusal<CMD116>(R"({"操作":"特质","保留":true,"佣兵id":2,"特质id":)" + id + "}"), "");
    EXPECT_TRUE(role->Dic_Trait["正面"].has(offer[1]));

    // The hospital keeps the good ones and cures the others.
    EXPECT_EQ(refusal<CMD119>(R"({"操作":"锁定","佣兵id":2,"特质id":)" + id + "}"), "特质锁定券不足！");
    give(305, 1);
    EXPECT_EQ(refusal<CMD119>(R"({"操作":"锁定","佣兵id":2,"特质id":)" + id + "}"), "");
    EXPECT_EQ(role->Dic_Trait["正面"][offer[1]]["锁定"], true);
    // Gives him a bad trait to cure and empties the good ones.
    server.tell(R"(change {"修改佣兵":{"2":{"特质":{"正面":{},"负面":{"60012":{"之前":0}}}}}})");
    device.step(2);
    EXPECT_EQ(refusal<CMD119>(R"({"操作":"治疗","佣兵id":2,"特质id":60012})"), "治疗券不足！");
    give(306, 1);
    EXPECT_EQ(refusal<CMD119>(R"({"操作":"治疗","佣兵id":2,"特质id":60012})"), "");
    EXPECT_FALSE(role->Dic_Trait["负面"].has(60012));

    // This is the account's own entry and not a copy, so what Traits::add changes can be read from
    // it afterwards.
    const Value hero = account()["佣兵"]["2"];
    hero.set("特质", parseJson(R"({"正面":{"50011":{"锁定":true},"50021":{}},"负面":{}})"));
    // 50012 follows 50011 and takes over its lock; 50022 follows 50021, which had none, and so
    // gets none.
    Traits::add(account(), hero, 50012);
    Traits::add(account(), hero, 50022);
    EXPECT_EQ(hero["特质"]["正面"][50012]["锁定"], true) << "a better one of the same kind";
    EXPECT_TRUE(hero["特质"]["正面"][50022]["锁定"].isAbsent());
}

TEST_F(Heroes, FollowTheRulesOfTodayFromTheNextLoginOn)
{
    const int skill = player->getRoleModelByNetID(2)->DicValues["陷阱解除"].integer();
    // The saved value is 5 too low. The login must work it out anew instead of trusting the file.
    account()["佣兵"]["2"]["属性"].set("陷阱解除", skill - 5);
    account()["佣兵"].set("99", nullptr); // A damaged file must not end the server.
    EXPECT_EQ(login()["结果"], true);
    EXPECT_EQ(player->getRoleModelByNetID(2)->DicValues["陷阱解除"], skill);
}

TEST_F(Heroes, WhoGoesLeavesHisThings)
{
    // Remembered now, because the hero's entry is gone after the dismissal.
    const Value axe = account()["佣兵"]["2"]["装备"]["武器"]["id"];
    // Two gems of 532 with an empty hole (-1) between the groups, and one of 542; the bag must
    // receive just these three.
    account()["佣兵"]["2"].set("宝石", parseJson(R"({"1":[532,532,-1],"2":[542],"3":[]})"));
    EXPECT_EQ(refusal<CMD115>(R"({"操作":"解雇","佣兵id":1})"), "不能解雇该角色！");
    EXPECT_EQ(ask<CMD115>(R"({"操作":"解雇","佣兵id":2})")["获得物品"][0]["数量"], 100);
    EXPECT_FALSE(player->getRoleModelByNetID(2));
    EXPECT_EQ(player->getWeaponByNetID(axe.integer())->RoleID, 0);
    EXPECT_TRUE(player->getItemNumByBaseID(532) == 2 && player->getItemNumByBaseID(542) == 1);
    // His seat stays in the formation and holds -1.
    EXPECT_EQ(player->Dic_Formation[1][2]["佣兵"], -1);
    // Hero 3 could be taken apart, but the main hero in the same list makes the whole request
    // fail.
    EXPECT_EQ(refusal<CMD116>(R"({"操作":"分解","佣兵id":[3,1]})"), "主角无法被分解");
    EXPECT_TRUE(player->getRoleModelByNetID(3)) << "nothing of a refused request is done";
    EXPECT_EQ(ask<CMD116>(R"({"操作":"分解","佣兵id":[3,4]})")["获得碎片"], 12);

    // Ten pieces of 10813 make one hero with the baseID 813, and all ten are used up.
    give(10813, 10);
    // The counter of give() still names the slot it filled last.
    const int id = account()["背包"]["详情"][last]["内容"]["id"].integer();
    const Value guest = ask<CMD125>(R"({"道具id":)" + std::to_string(id) + "}")["获得佣兵"];
    EXPECT_EQ(player->getRoleModelByNetID(guest.integer())->baseID, 813);
    EXPECT_EQ(player->getItemNumByBaseID(10813), 0);

    // Without pages there is no room for the gems, so they go into a letter. The dismissal itself
    // must still succeed.
    account()["背包"].set("页数", 0); // It is full.
    account()["佣兵"]["5"].set("宝石", parseJson(R"({"1":[533,533,-1],"2":[],"3":[]})"));
    EXPECT_EQ(refusal<CMD115>(R"({"操作":"解雇","佣兵id":5})"), "");
    // Letters are counted from 1, so the size is the number of the newest. Its attachment joins
    // both gems into one entry and leaves out the empty hole.
    const Value letter = account().mails->get(account().mails->size());
    EXPECT_EQ(writeJson(letter["附件"]), R"([{"类型":"道具","baseid":533,"数量":2}])");
}

TEST_F(Heroes, SeatsHoldOneHeroEach)
{
    // The four refused requests leave the seats as they were, and the last two build on each
    // other: hero 2 moves from seat 2 to 5, then 1 takes seat 5 and 2 takes seat 8, where 1 stood.
    const std::pair<const char*, const char*> cases[] = {
        { R"({"1":{"3":{"佣兵":2}}})", "这个位置不能使用！" },
        { R"({"1":{"8":{"佣兵":-1}}})", "主角不能离开队伍！" },
        { R"({"1":{"5":{"佣兵":77}}})", "没有这个佣兵！" },
        { R"({"1":{"5":{"佣兵":2},"6":{"佣兵":2}}})", "一名佣兵只能站一个位置！" },
        { R"({"1":{"5":{"佣兵":2}}})", "" }, // The hero leaves his old seat.
        { R"({"1":{"5":{"佣兵":1},"8":{"佣兵":2}}})", "" },
    };
    for (const auto& [request, expected] : cases)
        EXPECT_EQ(refusal<CMD107>(request), expected) << request;
    EXPECT_EQ(writeJson(player->Dic_Formation[1]),
        R"({"2":{"佣兵":-1},"4":{"佣兵":4},"5":{"佣兵":1},"6":{"佣兵":-1},"7":{"佣兵":3},"8":{"佣兵":2},"9":{"佣兵":5}})");
    // The free visit brings hero 6. Seat 2 is empty, but five heroes already stand in the others.
    ask<CMD102>(R"({"操作":"单抽","类型":"基础"})");
    EXPECT_EQ(refusal<CMD107>(R"({"1":{"2":{"佣兵":6}}})"), "编队最多5人！");
}

TEST_F(Heroes, GemsKeepToTheirKind)
{
    give(521, 7);
    give(501, 1);
    // Reads the gem's id from the slot in the account, so 46 means the gems of 521 and 47 the one
    // of 501. Position 0 is the main hole, which has to be filled first.
    const auto put = [&](int slot, int group, int position) {
        const Value id = account()["背包"]["详情"][slot]["内容"]["id"];
        return refusal<CMD113>(R"({"操作":"装上","佣兵id":3,"宝石id":)" + id.toText().string() + R"(,"主孔":)"
            + std::to_string(group) + R"(,"孔位":)" + std::to_string(position) + "}");
    };
    account()["佣兵"]["3"].set("宝石", parseJson(R"({"1":[],"2":[],"3":[]})"));
    EXPECT_EQ(put(46, 1, 1), "请先镶嵌主孔！");
    EXPECT_EQ(put(46, 1, 0), "");
    EXPECT_EQ(put(47, 1, 1), "同一组只能镶嵌同类宝石！");
    EXPECT_EQ(put(46, 1, 2), "");
    // Holes may stay empty between gems: 0 and 2 are filled, 1 holds -1.
    EXPECT_EQ(writeJson(player->getRoleModelByNetID(3)->DicGem["1"]), "[521,-1,521]");
    EXPECT_EQ(refusal<CMD113>(R"({"操作":"取下","佣兵id":3,"主孔":1,"孔位":0})"), "");
    EXPECT_EQ(writeJson(player->getRoleModelByNetID(3)->DicGem["1"]), "[-1,-1,-1]") << "the others have no hold";

    const Value made = ask<CMD112>(R"({"素材baseid":521,"目标数量":2,"额外金币":0})");
    EXPECT_TRUE(made["成功数量"] == 2 && made["失败数量"] == 0);
    // Both gems came back when the main one was taken out, so there were seven again. Each gem of
    // 522 takes three of 521, which leaves 7 - 6 = 1, too few for another.
    EXPECT_TRUE(player->getItemNumByBaseID(521) == 1 && player->getItemNumByBaseID(522) == 2);
    EXPECT_EQ(refusal<CMD112>(R"({"素材baseid":521,"目标数量":1,"额外金币":0})"), "1级翠玉不足！");
}
