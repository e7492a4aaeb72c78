// What the player owns and buys: bag, storage, shop, mall, activities, tasks and payments.

#include "server/served.h"

#include "Games/Models/EquipmentModel.h"
#include "Games/Models/ItemModel.h"
#include "Games/Models/MailModel.h"
#include "device/crypto.h"
#include "server/goods.h"

namespace {

class Things : public Served {
protected:
    // Gives slot, baseid and count, without the type: "1:101x5 3:5 ". A thing without a count,
    // such as a weapon, has no x, and each entry ends with a space, which the expected texts need
    // as well. The entries keep the order of the map, so slot 3 can stand before slot 2.
    std::string bag(const char* place = "背包") // "slot:type baseid x count"
    {
        std::string all;
        for (const auto& [slot, thing] : *account()[place]["详情"].to<Ref<Map>>()) {
            const Value content = thing["内容"];
            all += slot.toText().string() + ":" + content["baseid"].toText().string()
                + (content["数量"].isAbsent() ? "" : "x" + content["数量"].toText().string()) + " ";
        }
        return all;
    }
    // Replaces the whole contents in the server's account, without a message to the player.
    void begin(const char* things) { account()["背包"].set("详情", parseJson(things)); }
};

} // namespace

TEST_F(Things, BagAndStorageKeepOrder)
{
    // Two stacks of 101, a weapon that hero 1 wears (rid 1), one that nobody wears, and a material
    // that can't be sold. Sorting joins the stacks to 2 + 3 = 5 and closes the gaps between the
    // slots.
    begin(
        R"({"1":{"类型":"素材","内容":{"id":1,"baseid":2,"数量":1}},"3":{"类型":"道具","内容":{"id":2,"baseid":101,"数量":2}},
        "5":{"类型":"武器","内容":{"id":3,"baseid":5,"rid":1,"品质":1,"售价":100}},
        "6":{"类型":"武器","内容":{"id":4,"baseid":6,"rid":0,"品质":3,"售价":500}},
        "9":{"类型":"道具","内容":{"id":5,"baseid":101,"数量":3}}})");
    EXPECT_EQ(refusal<CMD104>(R"({"操作":"整理"})"), "");
    EXPECT_EQ(bag(), "1:101x5 3:5 2:6 4:2x1 ");

    // The cases build on each other: each starts with the bag that the one before has left. A
    // refused request must change nothing, so [1,4] doesn't sell slot 1 either, although only slot
    // 4 is the obstacle. Positions in a list mean whole stacks.
    const std::tuple<const char*, const char*, const char*> cases[] = {
        { R"({"操作":"出售","位置":3,"数量":1})", "正在装备的物品不能出售！", "1:101x5 3:5 2:6 4:2x1 " },
        { R"({"操作":"出售","位置":[1,4]})", "这件物品不能出售！", "1:101x5 3:5 2:6 4:2x1 " },
        { R"({"操作":"出售","位置":1,"数量":9})", "物品数量不足！", "1:101x5 3:5 2:6 4:2x1 " },
        { R"({"操作":"出售","位置":1,"数量":1})", "", "1:101x4 3:5 2:6 4:2x1 " },
        { R"({"操作":"出售","位置":[1,2]})", "", "3:5 4:2x1 " },
        { R"({"操作":"丢弃","位置":[4]})", "", "3:5 " },
    };
    for (const auto& [request, reason, left] : cases) {
        EXPECT_EQ(refusal<CMD104>(request), reason) << request;
        EXPECT_EQ(bag(), left) << request;
    }
    // He begins with 1500; five of 101 bring 30 each, the weapon its 500, and what was thrown away
    // brings nothing.
    EXPECT_EQ(player->金币, 1500 + 30 * 5 + 500);

    EXPECT_EQ(refusal<CMD109>(R"({"操作":"存放","背包":3,"数量":1})"), "正在装备的物品不能存放！");
    // The storage has three of item 2 in its slot 1. Two of them go to slot 1 of the bag, which
    // the sales have freed, and one stays.
    EXPECT_EQ(refusal<CMD109>(R"({"操作":"取出","仓库":1,"数量":2})"), "");
    EXPECT_EQ(bag() + bag("仓库"), "3:5 1:2x2 1:2x1 ");
    // The 2150 gold are enough for one more page, but not for two.
    EXPECT_EQ(refusal<CMD104>(R"({"操作":"解锁"})"), "");
    EXPECT_EQ(player->Info背包["页数"], 3);
    EXPECT_EQ(refusal<CMD104>(R"({"操作":"解锁"})"), "金币不足！");
}

TEST_F(Things, ASmithFindsOutWhatAPieceHides)
{
    account().values->set("gold", 50000);
    // With an empty bag the new weapon lands in slot 1, where the lines below look for it.
    begin("{}");
    Goods::give(account(), record({ { "类型", "武器" }, { "baseid", 11 }, { "品质", 4 } }));
    server.tell("change {}");
    device.step(2);
    const Ref<EquipmentModel> axe = player->Dic_背包[1].to<Ref<EquipmentModel>>();
    EXPECT_TRUE(axe->dicValues.isAbsent());
    EXPECT_EQ(refusal<CMD103>(R"({"操作":"辨识","类型":"武器","eid":)" + std::to_string(axe->NetID) + "}"), "");
    // Reads the slot again instead of axe, which is the model from before the request and may have
    // been replaced.
    EXPECT_FALSE(player->Dic_背包[1]["dicValues"].isAbsent());
}

TEST_F(Things, FoodAndPotionsHelpWhoNeedsThem)
{
    // Hero 3 is badly hurt and hero 2 has fallen, while hero 1 keeps his full life: one hero for
    // each answer below.
    account()["佣兵"]["3"].set("当前状态", parseJson(R"({"hp":100,"hpMax":8000})"));
    account()["佣兵"]["2"].set("当前状态", parseJson(R"({"hp":0,"hpMax":8000})"));
    // The request wants the id of the thing itself, not its baseid, so at least one of the kind
    // must be in the bag.
    const auto use = [this](int baseid, int role, const char* more = "") {
        return refusal<CMD122>(R"({"操作":"使用道具","mid":)" + std::to_string(player->getItemByBaseID(baseid)->NetID)
            + R"(,"rid":)" + std::to_string(role) + more + "}");
    };
    EXPECT_EQ(use(1, 1), "该佣兵的生命已满！");
    EXPECT_EQ(use(1, 2), "该佣兵需要先复活！");
    EXPECT_EQ(use(1, 3, R"(,"数量":2)"), "");
    // 100 and two meals of 600 each.
    EXPECT_EQ(account()["佣兵"]["3"]["当前状态"]["hp"], 1300);
    EXPECT_EQ(use(303, 3), "");
    EXPECT_TRUE(player->getRoleModelByNetID(3)->Lv == 3 && player->getRoleModelByNetID(3)->Exp == 0);
    EXPECT_EQ(use(304, 3), "这件道具不能直接使用！");
}

TEST_F(Things, ShopAndMallSellWithinTheirLimits)
{
    const Value offers = player->Dic_商城["商店"]["商品"];
    EXPECT_EQ(offers.to<Ref<Map>>()->size(), 6);
    account().values->set("gold", 50000);
    // Price and count are read before the purchase. Buying the whole stock at once makes the
    // second request fail for want of goods, not of gold.
    const Value price = offers["1"]["单价"], count = offers["1"]["数量"];
    const std::string all = R"({"操作":"购买","id":1,"数量":)" + count.toText().string() + "}";
    EXPECT_EQ(refusal<CMD105>(all), "");
    EXPECT_EQ(player->金币, 50000 - price.number() * count.number());
    EXPECT_EQ(refusal<CMD105>(all), "商品数量不足！");
    const double gold = player->金币;
    // Four times cost 200 in all, which is the price of the fourth alone.
    for (int time = 0; time < 4; ++time)
        EXPECT_EQ(refusal<CMD105>(R"({"操作":"刷新"})"), "");
    EXPECT_EQ(player->金币, gold - 200) << "three are free";

    EXPECT_EQ(refusal<CMD118>(R"({"商品id":1,"数量":1})"), "请充值购买这件商品！");
    EXPECT_EQ(refusal<CMD118>(R"({"商品id":4,"数量":2})"), "已达到限购数量！") << "the window counts packs, too";
    EXPECT_EQ(refusal<CMD118>(R"({"商品id":4,"数量":1})"), "");
    EXPECT_EQ(refusal<CMD118>(R"({"商品id":4,"数量":1})"), "已达到限购数量！");
    EXPECT_EQ(refusal<CMD118>(R"({"商品id":7,"数量":3})"), "钻石不足！");
    EXPECT_EQ(player->getItemNumByBaseID(304), 5);

    server.tell("pay 1");
    device.step(2);
    // Of the 100 diamonds at the start the mall has left 40; the payment brings 60, doubled to
    // 120.
    EXPECT_EQ(player->钻石, 40 + 120) << "twice the first time";
    server.tell("pay 3");
    device.step(2);
    EXPECT_EQ(player->Dic_Acti["月卡"]["301"]["天数"], 30);
    EXPECT_EQ(account().mails->size(), 3);
}

TEST_F(Things, NobodyBuysUnseenWhatANewDayBrings)
{
    account().values->set("gold", 50000);
    // The day changes on the server, and 30 steps are too few for the player to see the new goods.
    // The request names only an id, so without the refusal he would get whatever now stands at 1.
    device.turnClock(86400000);
    device.step(30);
    const char* first = R"({"操作":"购买","id":1,"数量":1})";
    EXPECT_EQ(refusal<CMD105>(first), "商店换了新的商品，请再看一看！");
    device.step(120);
    EXPECT_EQ(refusal<CMD105>(first), "");
}

TEST_F(Things, OnlyThePaymentServiceTellsOfPayments)
{
    // The test signs with the server's own key, as the payment service does.
    const std::string key = server.files.read(server.paymentKeyFile()).value();
    // Sends the signature in the first line and the order in the second. When signedText differs
    // from the order, the signature doesn't fit. The result joins the answer and the diamonds, so
    // each check sees both.
    const auto tell = [&](const std::string& order, const std::string& signedText) {
        std::string answer;
        const auto transfer = device.network().request(
            { .address = "http://127.0.0.1:" + std::to_string(server.httpPort()) + "/backzfbpay",
                .isPost = true,
                .body = Crypto::toBase64(Crypto::sign(signedText, key)) + "\n" + order,
                .onDone = [&](std::string body) { answer = body; } });
        device.step(3);
        return answer + " " + std::to_string(player->钻石);
    };
    const std::string order = R"({"order":"A1","id":2,"player":)" + std::to_string(player->ID) + "}";
    EXPECT_EQ(tell(order, "another"), "refused 100");
    const std::string file = server.files.storage() + "/accounts/" + std::to_string(player->ID) + ".json";
    // A folder with something in it takes the place of the account's file, so the account can't be
    // saved. The answer must then be "failed" and the diamonds stay at 100, or a payment would
    // count that no file knows of.
    server.files.remove(file);
    server.files.write(file + "/a", "a folder can't be replaced");
    EXPECT_EQ(tell(order, order), "failed 100") << "the service tells it again";
    server.files.remove(file);
    EXPECT_EQ(tell(order, order), "ok 740");
    // A repeated order is answered with "ok", too, but the diamonds stay at 740.
    EXPECT_EQ(tell(order, order), "ok 740") << "once for each order";
}

TEST_F(Things, EachDayBringsSomething)
{
    EXPECT_EQ(refusal<CMD127>(R"({"操作":"领取"})"), "");
    EXPECT_EQ(refusal<CMD127>(R"({"操作":"领取"})"), "今天已经领取过了！");
    EXPECT_EQ(refusal<CMD132>(R"({"操作":"购买","礼包id":201})"), "");
    EXPECT_EQ(player->Dic_Acti["礼包"]["201"]["可购买"], 4);
    device.turnClock(86400000); // Tomorrow
    device.step(60);
    EXPECT_TRUE(player->Dic_Acti["签到"]["天数"] == 2 && player->Dic_Acti["签到"]["可领"] == true);
    EXPECT_EQ(refusal<CMD127>(R"({"操作":"领取"})"), "");
}

TEST_F(Things, TasksLeadOn)
{
    EXPECT_EQ(refusal<CMD110>(R"({"操作":"领取","任务":101})"), "任务还没有完成！");
    // Set in the account directly, so that the task needn't be played.
    account()["任务"].set("101", parseJson(R"({"完成":true,"进度":"未领取"})"));
    EXPECT_EQ(refusal<CMD110>(R"({"操作":"领取","任务":101})"), "");
    // The 1500 from the start and a reward of 300.
    EXPECT_EQ(player->金币, 1800);
    EXPECT_EQ(writeJson(player->Dic_任务["103"]), R"({"完成":false,"进度":{"剩余数量":4}})");
    EXPECT_EQ(refusal<CMD110>(R"({"操作":"领取","任务":101})"), "奖励已经领取过了！");

    server.tell("begin 1201");
    // An account created from now on begins behind mission 1201, so task 106 counts as claimed and
    // 201 is open with 10 to go.
    EXPECT_EQ(server.accounts.create("later", "a")["任务"]["106"]["进度"], "已领取") << "his mission is passed";
    EXPECT_EQ((*server.accounts.find("later"))["任务"]["201"]["进度"]["剩余数量"], 10);

    EXPECT_EQ(refusal<CMD129>(R"({"操作":"领取","类型":1,"等级":1})"), "成就还没有完成！");
    server.tell(R"(change {"修改成就":{"1":{"进度":1,"已领取":{}}}})");
    EXPECT_EQ(ask<CMD129>(R"({"操作":"领取","类型":1,"等级":1})")["获得奖励"][0]["数量"], 10);
    EXPECT_EQ(refusal<CMD129>(R"({"操作":"领取","类型":1,"等级":1})"), "奖励已经领取过了！");
    // The player may not report the progress of this achievement himself.
    EXPECT_EQ(refusal<CMD129>(R"({"操作":"修改进度","类型":1,"进度":99})"), "这项成就不能修改！");
}
