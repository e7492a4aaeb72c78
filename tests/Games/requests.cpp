// What screens ask of the server through the player's state and the mailbox.

#include "Games/Models/ArmorModel.h"
#include "Games/Models/ItemModel.h"
#include "Games/Models/MailModel.h"
#include "Games/Models/WeaponModel.h"
#include "StaticDatas/Table.h"
#include "assets/MySourceManagerOne.h"
#include "device/time_zone.h"
#include "net/game_client.h"
#include "server/calendar.h"
#include "ui/MyView/LoadingSmall.h"
#include "warnings.h"

namespace {

class Requests : public GameClient {
protected:
    Requests()
    {
        mails = make<MailModel>();
        enter();
    }
    ~Requests() override { mails->destroyF(); }

    template <class Thing>
    Ref<Thing> owned(const char* name) // A thing in the bag.
    {
        const Ref<Map> bag = player->Dic_背包.as<Map>();
        for (const Map::Pair& slot : *bag)
            if (auto* found = slot.value.as<Thing>(); found && found->Name == name)
                return found;
        return nullptr;
    }
    std::string reason()
    {
        device.step(2);
        EXPECT_TRUE(LoadingSmall::One);
        LoadingSmall::removeF();
        return answer["结果"] == true ? "" : answer["失败原因"].toText().string();
    }

    Ref<MailModel> mails;
};

} // namespace

TEST_F(Requests, HeroesWearWhatTheBagHolds)
{
    const Ref<RoleModel> role = player->getRoleModelByNetID(2);
    const auto weapon = [&] { return role->DicEquipe["武器"]["Name"]; };
    EXPECT_EQ(weapon(), "铁斧");

    const Ref<WeaponModel> axe = owned<WeaponModel>("巨灵战斧");
    player->onWantEquipF(2, axe, hearAnswer());
    EXPECT_EQ(reason(), "这件装备还没有辨识！");
    player->onWantCheckEquip(axe, hearAnswer());
    EXPECT_EQ(reason(), "");
    EXPECT_LT(player->金币, 20000);
    player->onWantEquipF(3, owned<WeaponModel>("巨灵战斧"), hearAnswer());
    EXPECT_EQ(reason(), "该佣兵无法使用这件装备！");
    player->onWantEquipF(2, owned<WeaponModel>("巨灵战斧"), hearAnswer());
    EXPECT_EQ(reason(), "");
    EXPECT_EQ(weapon(), "巨灵战斧");
    EXPECT_TRUE(owned<WeaponModel>("铁斧")->RoleID == 0 && owned<WeaponModel>("巨灵战斧")->RoleID == 2);

    const int shirt = role->DicEquipe["防具"][1]["NetID"].integer();
    EXPECT_EQ(player->getArmorByNetID(shirt)->RoleID, 2);
    player->onWantRemoveF(2, role->DicEquipe["防具"][1], hearAnswer());
    EXPECT_EQ(reason(), "");
    EXPECT_TRUE(role->DicEquipe["防具"][1].isAbsent() && player->getArmorByNetID(shirt)->RoleID == 0);
    EXPECT_EQ(weapon(), "巨灵战斧");
}

TEST_F(Requests, NewThingsAreMarkedUntilTheyWereSeen)
{
    const Value weapons = player->Dic_newEquip["武器"];
    ASSERT_GT(weapons["length"].integer(), 0);
    weapons.call("shift", {});
    player->onChangeNewEquip();
    device.step(2);
    EXPECT_EQ(writeJson((*server.accounts.find("小明"))["新物品"]["武器"]), writeJson(weapons));
}

TEST_F(Requests, AFigureIsLoadedOnceInARun)
{
    expectWarning("没有对应swf的图片");
    MySourceManager::getInstance();
    tables::replace("SData_Faces", parseJson(R"({"7":{},"8":{"skel":"a"}})"));
    PlayerMain::addFightRoleSource(7, [this] { heard += "loaded "; });
    PlayerMain::addFightRoleSource(7, [this] { heard += "known "; });
    PlayerMain::addFightRoleSource(8, nullptr);
    device.step(100);
    EXPECT_EQ(takeHeard(), "known loaded ");
    EXPECT_EQ(writeJson(PlayerMain::getStaticMSO()->Arr_source), R"([["Role7","swf"],["Role8","qmc","Role8"]])");
    player->destroyF();
    PlayerMain::addFightRoleSource(7, nullptr);
    EXPECT_EQ(writeJson(PlayerMain::DicRoleSource), R"({"7":true})");
}

TEST_F(Requests, MailsAreReadAndTheirGiftsClaimed)
{
    EXPECT_EQ(mails->getNowMailNum(), 2);
    EXPECT_EQ(mails->getNowMailNum(true), 2);
    serverLog.clear();
    mails->nowID = 2; // The mail without gifts.
    mails->onReadF();
    mails->onReadF();
    device.step();
    EXPECT_EQ(serverLog, "500 {\"修改状态\":{\"邮件id\":2}}\n");
    mails->onClaimF();
    EXPECT_FALSE(mails->busy);

    mails->nowID = 1;
    mails->onReadF();
    EXPECT_EQ(mails->getNowMailNum(true), 1) << "not as long as the gifts wait";
    mails->onClaimF();
    mails->onClaimF();
    EXPECT_TRUE(mails->busy && LoadingSmall::One);
    server.tell(R"(push 500 {"收到邮件":{"9":{"id":9,"标题":"A","状态":0}}})");
    device.step(2);
    EXPECT_FALSE(mails->busy || LoadingSmall::One);
    EXPECT_EQ(player->金币, 21000);
    EXPECT_EQ(mails->getMail(1)->Flag, 1);
    EXPECT_EQ(mails->getMail(9)->Name, "A");

    server.tell(R"(push 500 {"邮件删除":[1,2],"修改状态":{"9":1}})");
    device.step();
    EXPECT_EQ(mails->nowID, 0);
    EXPECT_EQ(mails->getNowMailNum(), 1);
    EXPECT_EQ(mails->getNowMailNum(true), 0);
}

TEST_F(Requests, AClaimThatFailsSaysWhy)
{
    expectWarning("Socket未连接！");
    mails->nowID = 1;
    const auto fails = [&] {
        mails->onClaimF();
        device.step(2);
        const bool isOver = !mails->busy && !LoadingSmall::One && AlertWindow::Instance && mails->getMail(1)->Flag == 0;
        if (AlertWindow::Instance)
            AlertWindow::Instance->clickF(0);
        return isOver;
    };
    server.tell(R"(answer 500 {"邮件领取":{"结果":false,"失败原因":"背包已满！"}})");
    EXPECT_TRUE(fails());
    socket->needCloseEvent = false;
    server.tell("hang up");
    device.step();
    EXPECT_TRUE(fails()) << "also without a connection";
    EXPECT_THROW(make<MailModel>(), Error);
}

TEST_F(Requests, MailsLieInTheirOrderAndTellHowLongTheyStay)
{
    const TimeZone berlin("CET-1");
    const auto order = [&](const std::string& list) {
        server.tell("push 500 {\"邮件\":" + list + "}");
        device.step();
        std::string all;
        for (const Value& mail : *MailModel::Arr_mail)
            all += (mail["ID"].toText() + " " + mail["timeSend"].toText() + " ").string();
        return all;
    };
    EXPECT_EQ(order(R"({"1":{"id":1},"2":null,"3":{"id":3}})"), "3 null 1 null ");
    EXPECT_EQ(order(R"([{"发送时间":"2025-01-02 08:00"},{"发送时间":"2025年1月1日8时5分"}])"),
        "0 2025年1月1日 1时 0 2025年1月2日 1时 ")
        << "the player's own clock";

    const std::pair<int, const char*> cases[]
        = { { -5, "0分" }, { 0, "0分" }, { 59, "59分" }, { 90, "1小时" }, { 50 * 60, "2天" } };
    for (const auto& [minutes, text] : cases) {
        const Ref<MailModelDataOne> mail
            = make<MailModelDataOne>(record({ { "过期时间", Calendar::text(device.now() + minutes * 60000) } }));
        EXPECT_EQ(mail->getLastTime(), text);
    }
}
