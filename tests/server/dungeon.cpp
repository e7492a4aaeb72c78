// A run through a mission: its ways in, what is found, won and lost there, and its ends.

#include "Games/Models/GameObjectModel.h"
#include "server/roles.h"
#include "server/served.h"

namespace {

class Dungeon : public Served {
protected:
    // A failed ASSERT returns from this helper only, so the test that called it continues.
    void enterMission() { ASSERT_EQ(refusal<CMD106>(R"({"操作":"进入副本","id":1101})"), ""); }
    // Starts and ends a fight on the same square. result is a piece of JSON placed among the other
    // fields, which lets a caller report something other than a victory. In the hp that is sent,
    // role 2 has 0 and so counts as fallen.
    Value fight(const char* square, int id, const char* result = R"("战斗结果":true)")
    {
        const std::string place = std::string(R"("坐标":")") + square + "\"";
        EXPECT_EQ(refusal<CMD106>(R"({"操作":"战斗开始",)" + place + ",\"怪物\":" + std::to_string(id) + "}"), "");
        return ask<CMD106>(R"({"操作":"战斗结束",)" + place + "," + result + R"(,"hp":{"1":5000,"2":0,"3":9000}})");
    }
    // Reads the life from the account on the server, not from the player that the client keeps.
    double life(int role) { return account()["佣兵"][role]["当前状态"]["hp"].number(); }
};

} // namespace

TEST_F(Dungeon, ARunIsWonFromTheGateToTheExit)
{
    enterMission();
    EXPECT_EQ(player->体力, 95);
    const Value start = ask<CMD106>(R"({"操作":"战斗开始","坐标":"5:5","怪物":110102})");
    EXPECT_EQ(start["怪物"]["1"]["baseid"], 1002);
    EXPECT_EQ(start["怪物"]["2"]["属性"]["hp"], 3000);

    // The helper starts the same fight a second time, which is allowed while it has not been won.
    // After the victory the square is empty and a further start is refused.
    const Value won = fight("5:5", 110102);
    EXPECT_EQ(won["获得经验"], 8);
    EXPECT_EQ(won["获得物品"][0]["数量"], 24) << "of gold";
    EXPECT_EQ(player->getRoleModelByNetID(1)->Exp, 8);
    EXPECT_EQ(player->getRoleModelByNetID(2)->Exp, 0) << "he fell";
    EXPECT_EQ(refusal<CMD106>(R"({"操作":"战斗开始","坐标":"5:5","怪物":110102})"), "这里已经没有敌人了！");

    const Value chest = ask<CMD106>(R"({"操作":"打开宝箱","坐标":"7:7","宝箱id":11})");
    EXPECT_EQ(chest["获得物品"][0]["数量"], 150);
    EXPECT_EQ(refusal<CMD106>(R"({"操作":"打开宝箱","坐标":"7:7","宝箱id":11})"), "宝箱已经打开了！");

    // The client reports what has been explored. One enemy still marked false keeps the
    // exploration reward back, and the second report completes it.
    report<CMD106>(R"({"操作":"修改副本状态","状态":{"box":{"7:7":true},"enemy":{"5:5":false}}})");
    EXPECT_EQ(refusal<CMD126>(R"({"关卡id":1101})"), "探索度还没有达到100%！");
    report<CMD106>(R"({"操作":"修改副本状态","状态":{"box":{"7:7":true},"enemy":{"5:5":true}}})");

    // Taken after the fight and the chest, so the 280 is the reward for the end of the run alone.
    const int gold = player->金币;
    const Value end = ask<CMD106>(R"({"操作":"关卡结算","方式":"出口"})");
    EXPECT_TRUE(end["过关"] == true && end["探索值增加"] == true && end["探索值"] == 2);
    EXPECT_EQ(player->金币, gold + 280);
    EXPECT_EQ(end["随机"]["防具"].to<Ref<List>>()->length(), 1);
    EXPECT_EQ(end["佣兵"][0]["经验后"], 0.9);
    EXPECT_TRUE(player->lastFubenInfo.isAbsent());
    EXPECT_EQ(player->Lv, 2);
    EXPECT_EQ(writeJson(player->getRoleModelByNetID(2)->infoTemp), "{}") << "in town everybody recovers";
    EXPECT_EQ(refusal<CMD126>(R"({"关卡id":1101})"), "");
    EXPECT_EQ(refusal<CMD126>(R"({"关卡id":1101})"), "已经领取过了！");
    EXPECT_EQ(refusal<CMD106>(R"({"操作":"关卡结算","方式":"出口"})"), "不在副本中！");
    EXPECT_EQ(account()["任务"]["101"]["进度"], "未领取");
}

TEST_F(Dungeon, ALostRunGivesBackWhatWasFound)
{
    // Bag and gold are recorded before entering, because a death has to bring both back to exactly
    // this state.
    const std::string before = writeJson(account()["背包"]);
    const int gold = player->金币;
    enterMission();
    ask<CMD106>(R"({"操作":"打开宝箱","坐标":"7:7","宝箱id":13})");
    fight("5:5", 110103);
    // Without this check the comparison after the death would also pass if nothing had been found.
    EXPECT_GT(player->金币, gold);
    const Value end = ask<CMD106>(R"({"操作":"关卡结算","方式":"死亡"})");
    EXPECT_TRUE(end["过关"] == false && end["关卡奖励"].isAbsent() && end["探索值"] == 1);
    EXPECT_EQ(player->金币, gold);
    EXPECT_EQ(writeJson(account()["背包"]), before);
    EXPECT_GT(player->getRoleModelByNetID(1)->Exp, 0) << "what was learnt stays";

    // The loot is kept by leaving with a scroll.
    enterMission();
    ask<CMD106>(R"({"操作":"打开宝箱","坐标":"7:7","宝箱id":11})");
    // Leaving uses up the scroll and the settlement then counts as a success, so the 150 from the
    // chest is kept. The second attempt to leave finds no scroll in the bag.
    EXPECT_EQ(refusal<CMD106>(R"({"操作":"离开副本","方式":"道具"})"), "");
    EXPECT_EQ(ask<CMD106>(R"({"操作":"关卡结算","方式":"回城券"})")["过关"], true);
    EXPECT_EQ(player->金币, gold + 150);
    enterMission();
    EXPECT_EQ(refusal<CMD106>(R"({"操作":"离开副本","方式":"道具"})"), "回城卷轴不足！");
}

TEST_F(Dungeon, TrapsHurtFoodWakesAndStatuesBless)
{
    enterMission();
    const double full = player->getRoleModelByNetID(1)->getMaxHP();
    EXPECT_EQ(refusal<CMD106>(R"({"操作":"战斗开始","坐标":"5:5","怪物":110103})"), "");
    // Fleeing with these values leaves role 1 standing with 1 hp and the others fallen, which the
    // trap, the revival and its refusal below all build on.
    ask<CMD106>(R"({"操作":"战斗结束","坐标":"5:5","逃跑":true,"hp":{"1":1,"2":0,"3":0}})");
    bool isHurt = false;
    // Whether a trap is disarmed is a matter of chance, so another square is tried until one hurts
    // somebody. Role 1 is the only one standing and has 1 hp, so the damage must come out as 0.
    for (int row = 1; row < 30 && !isHurt; ++row) {
        const Value trap = ask<CMD106>(R"({"操作":"触发陷阱","陷阱id":1,"坐标":"9:)" + std::to_string(row) + "\"}");
        isHurt = trap["解除结果"] == false;
        EXPECT_TRUE(!isHurt || (trap["rid"] == 1 && trap["伤害"] == 0)) << "who stands keeps 1";
    }
    EXPECT_TRUE(isHurt);

    EXPECT_EQ(refusal<CMD106>(R"({"操作":"复活佣兵","佣兵id":1})"), "该佣兵不需要复活！");
    // Reviving costs two pieces of item 1, and it is refused for a role that still stands.
    const int bread = player->getItemNumByBaseID(1);
    EXPECT_EQ(refusal<CMD106>(R"({"操作":"复活佣兵","佣兵id":2})"), "");
    EXPECT_EQ(player->getItemNumByBaseID(1), bread - 2);
    EXPECT_GT(life(2), 0);
    EXPECT_EQ(account()["佣兵"]["1"]["当前状态"]["hpMax"], full) << "as the client reckons it";

    EXPECT_EQ(ask<CMD106>(R"({"操作":"触发神像","坐标":"3:3"})")["buff"]["3"]["描述"], "让脚更轻");
    // The steps depend on each other: choosing offers a blessing, refreshing replaces it, and
    // choosing again before deciding returns the same one, even with another buff number. Only the
    // confirmation uses up the statue.
    const Value first = ask<CMD106>(R"({"操作":"神像属性选择","坐标":"3:3","buff":2})")["buff"];
    const Value second = ask<CMD106>(R"({"操作":"神像属性确认","坐标":"3:3","抉择":"刷新"})")["buff"];
    EXPECT_NE(first["描述"], second["描述"]);
    const Value again = ask<CMD106>(R"({"操作":"神像属性选择","坐标":"3:3","buff":1})")["buff"];
    EXPECT_EQ(writeJson(again), writeJson(second)) << "who left before he decided finds it as it was";
    EXPECT_EQ(refusal<CMD106>(R"({"操作":"神像属性确认","坐标":"3:3","抉择":"确认"})"), "");
    EXPECT_EQ(player->getRoleModelByNetID(3)->baseBuff, second["buff"]);
    EXPECT_EQ(refusal<CMD106>(R"({"操作":"触发神像","坐标":"3:3"})"), "神像已经祝福过了！");
}

TEST_F(Dungeon, ThePartySeesItsRealChances)
{
    enterMission();
    // The row keeps growing across all calls of succeeded, so no square is used twice and an
    // earlier result can't affect a later one.
    int row = 0;
    const auto succeeded = [&](const char* operation, double chance) { // How often of 40 times
        // The chance is written straight into the account, to role 1 alone. The others get 0 so
        // that they can't add to the result.
        for (const auto& [id, role] : *account()["佣兵"].to<Ref<Map>>())
            role["属性"].set("陷阱解除", role["id"] == 1 ? chance : 0);
        int count = 0;
        for (int time = 0; time < 40; ++time)
            count += ask<CMD106>(R"({"陷阱id":1,"操作":")" + std::string(operation) + R"(","坐标":"9:)"
                         + std::to_string(++row) + "\"}")["解除结果"]
                == true;
        return count;
    };
    EXPECT_EQ(succeeded("解除陷阱", 100), 40);
    EXPECT_EQ(succeeded("解除陷阱", 0), 0);
    // Stepping on a trap unprepared must be neither certain nor hopeless even at a chance of 100.
    // Anything from 9 to 31 of 40 passes, a range wide enough that luck alone seldom fails the
    // test.
    const int stepped = succeeded("触发陷阱", 100);
    EXPECT_TRUE(stepped > 8 && stepped < 32) << stepped << ": there was no time to look";

    const Value hero = account()["佣兵"]["1"];
    // The value comes from a freshly made role, because the trials above have overwritten the one
    // in the account. It must be calculated anew from the trait for the client to see 10 more.
    const int before = Roles::make(1, Roles::mainRole, 1)->get("属性")["陷阱解除"].integer();
    Roles::change(account(), hero, { { "特质", parseJson(R"({"正面":{"50191":{"之前":0}},"负面":{}})") } });
    ask<CMD106>(R"({"操作":"离开副本","方式":"道具"})");
    EXPECT_EQ(player->getRoleModelByNetID(1)->DicValues["陷阱解除"], before + 10) << "what his trait gives";
}

TEST_F(Dungeon, EveryStepIsKeptWhenThePlayerHasGone)
{
    enterMission();
    report<CMD106>(R"({"操作":"移动","坐标":"9:9"})");
    server.tell("away"); // He can't come back at once.
    server.tell("hang up");
    device.step(3);
    // A second Accounts is built from the files of the server, so the position is found only if
    // the move was written out and not merely held in memory.
    const Accounts kept(server.files, server.log);
    EXPECT_EQ((*kept.find("小明"))["副本状态"]["当前坐标"], "9:9");
}

TEST_F(Dungeon, WhatTheBagCantHoldIsLeftToPick)
{
    // One page has 20 slots. Those that are empty are filled, so nothing that needs a slot fits
    // any more.
    account()["背包"].set("页数", 1);
    const Ref<Map> slots = account()["背包"]["详情"].to<Ref<Map>>();
    for (int slot = 1; slot <= 20; ++slot)
        if (!slots->has(slot))
            slots->set(slot, parseJson(R"({"类型":"素材","内容":{"id":900,"baseid":1,"数量":1}})"));
    enterMission();
    Value chest;
    int row = 0;
    // What a chest holds varies, so new squares are tried until one leaves something over. If none
    // does, row ends at 50 and the check below stops the test.
    while (chest["剩余物品"].isAbsent() && ++row < 50)
        chest = ask<CMD106>(R"({"操作":"打开宝箱","宝箱id":13,"坐标":"7:)" + std::to_string(row) + "\"}");
    ASSERT_LT(row, 50);
    const std::string pick = R"({"操作":"拾取物品","物品":[0],"坐标":"7:)" + std::to_string(row) + "\"}";
    EXPECT_EQ(refusal<CMD106>(pick), "背包空间不足！");
    // Freeing one slot makes room for exactly one piece, so the same request now succeeds and the
    // remainder shrinks by one.
    account()["背包"]["详情"].to<Ref<Map>>()->remove(20);
    const int left = chest["剩余物品"].to<Ref<List>>()->length();
    EXPECT_EQ(ask<CMD106>(pick)["剩余"].to<Ref<List>>()->length(), left - 1);

    // The piece just picked up has filled the bag again, which is why the reward has to go by
    // mail.
    ask<CMD106>(R"({"操作":"关卡结算","方式":"出口"})"); // The reward comes by mail.
    Value gift;
    for (const auto& [id, letter] : *account().mails)
        if (letter["标题"] == "你的背包装不下")
            gift = letter["附件"][0];
    ASSERT_EQ(gift["类型"], "防具");
    EXPECT_EQ(make<GameObjectModel>(gift)->arm->baseID, gift["baseid"].integer()) << "the letter shows the piece";
}

TEST_F(Dungeon, NobodyEntersUnprepared)
{
    EXPECT_EQ(refusal<CMD106>(R"({"操作":"进入副本","id":1999})"), "没有这个关卡！");
    EXPECT_EQ(refusal<CMD106>(R"({"操作":"进入副本","id":1102})"), "解锁需要探索等级2!");
    EXPECT_EQ(refusal<CMD106>(R"({"操作":"打开宝箱","坐标":"7:7","宝箱id":11})"), "不在副本中！");
    // 4 is one point short of what entering needs, and the single point gained below is enough.
    account().values->set("体力", 4);
    EXPECT_EQ(refusal<CMD106>(R"({"操作":"进入副本","id":1101})"), "体力不足！");
    // At 30 steps a second this is 9000 steps for five minutes, and 60 more to let the change
    // reach the client.
    device.step(30 * 60 * 5 + 60); // A point every five minutes.
    EXPECT_EQ(player->体力, 5);
    enterMission();
    // Only about two seconds of the next five minutes have passed, so the countdown must still be
    // close to 300.
    EXPECT_EQ(player->Second_PyRecover > 290, true);
    account()["阵型"]["1"].set(8, parseJson(R"({"佣兵":-1})"));
    EXPECT_EQ(refusal<CMD106>(R"({"操作":"进入副本","id":1101})"), "主角必须在编队中才能进入副本！");
}
