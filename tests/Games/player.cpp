// The player's state follows the server's change sets.

#include "Games/Models/ArmorModel.h"
#include "Games/Models/ItemModel.h"
#include "Games/Models/MaterialModel.h"
#include "Games/Models/PlayerMain.h"
#include "Games/Models/WeaponModel.h"
#include "device/hand/hand_device.h"
#include "device/hearing.h"
#include "device/temporary_folder.h"
#include "display/stage.h"
#include "object/json.h"
#include "object/statics.h"
#include "shell/Config.h"
#include "shell/MainManager.h"
#include "shell/MyLocalStorage.h"
#include "shell/SoundManagerMy.h"

namespace {

class Player : public testing::Test {
protected:
    Player()
    {
        Config::playSpeedTrue = 30;
        loop->init(Screen::current().classic);
        player = PlayerMain::getInstance();
        MyEventManager::onDispatch = [this](const Text& name) { heard += name.string() + " "; };
        for (const char* name : { "背包修改", "仓库修改", "佣兵修改", "佣兵删除" })
            loop->MEM->addListenF(name, [this](const Value& value) { heard += writeJson(value) + " "; });
    }
    ~Player() override
    {
        MyEventManager::onDispatch = nullptr;
        Statics::reset(Lifetime::Run);
    }

    std::string change(const std::string& json) // Gives the events.
    {
        heard.clear();
        const Value changes = parseJson(json);
        player->valueChanged(changes);
        EXPECT_EQ(writeJson(changes), "{}") << json;
        return heard;
    }

    const TemporaryFolder package;
    HandDevice device{ { .package = package.path } };
    Ref<MainManager> loop = MainManager::getInstence();
    Ref<PlayerMain> player;
    std::string heard;
};

} // namespace

TEST_F(Player, KeepsEachValueUnderItsNameAndTellsOfIt)
{
    struct Case {
        const char* change;
        const char* events;
        const char* expression; // A field, or an entry of Dic_SD.
        const char* value;
    };
    const Case cases[] = {
        { R"({"uid":5.7})", "玩家ID改变 ", "ID", "5" },
        { R"({"gold":3000000000,"nickname":"A"})", "玩家金币改变 玩家昵称改变 ", "金币", "3000000000" },
        { R"({"gold":null})", "玩家金币改变 ", "金币", "0" },
        { R"({"nickname":"B"})", "玩家昵称改变 ", "昵称", "\"B\"" },
        { R"({"体力恢复时间":60})", "玩家Second_PyRecover改变 ", "Second_PyRecover", "60" },
        { R"({"探索值":7})", "玩家Lv改变 ", "Lv", "7" },
        { R"({"头像":3})", "玩家头像改变 ", "头像", "3" },
        { R"({"Dic_每日":{"a":1}})", "玩家Dic_每日改变 ", "Dic_每日", R"({"a":1})" },
        { R"({"编队人数上限":4})", "玩家编队人数上限改变 ", "formationMaxNum", "4" },
        { R"({"手机":"1"})", "玩家手机改变 ", "phone", "\"1\"" },
        { R"({"副本状态":{"关卡id":1}})", "玩家副本状态改变 ", "lastFubenInfo", R"({"关卡id":1})" },
        { R"({"新手指引进度":{"拾取":2}})", "玩家新手指引进度改变 ", "guidePosition", R"({"拾取":2,"主线":1})" },
        { R"({"valueChanged":1})", "玩家valueChanged改变 ", "Dic_SD", nullptr },
        { R"({"Dic_Roles":{"1":{"id":1}}})", "玩家Dic_Roles改变 ", "Dic_Roles", "null" }, // Heroes alone lie there.
        { R"({"修改任务":{"1":2}})", "玩家Dic_任务改变 ", "Dic_任务", R"({"1":2})" },
        { R"({"修改任务":{"1":3,"2":{"完成":true},"3":null}})", "玩家Dic_任务改变 ", "Dic_任务",
            R"({"1":5,"2":{"完成":true}})" },
        { R"({"任务":{"4":1}})", "玩家Dic_任务改变 ", "Dic_任务", R"({"4":1})" },
        { R"({"修改角色碎片":{"811":5,"812":1}})", "玩家角色碎片改变 ", "Dic_fragmentation", R"({"811":5,"812":1})" },
        { R"({"修改角色碎片":{"811":"删除"}})", "玩家角色碎片改变 ", "Dic_fragmentation", R"({"812":1})" },
        { R"({"修改副本":{"3":{"通关":1}}})", "玩家Dic_Fuben改变 ", "Dic_Fuben", R"({"3":{"通关":1}})" },
        { R"({"修改商品":{"1":{"价格":5}}})", "", "Dic_商城", R"({"商店":{"商品":{"1":{"价格":5}}}})" },
        { R"({"修改成就":{"2":{"进度":1}}})", "", "Dic_achieve", R"({"2":{"进度":1}})" },
    };
    for (const Case& one : cases) {
        EXPECT_EQ(change(one.change), one.events);
        if (one.value) {
            EXPECT_EQ(writeJson(player->getValue(one.expression)), one.value) << one.change;
        }
    }
}

TEST_F(Player, FollowsTheHeroes)
{
    EXPECT_EQ(change(R"({"佣兵":{"1":{"id":1,"等级":2,"主角":1},"2":{"id":2}}})"), "玩家Dic_Roles改变 ");
    EXPECT_TRUE(player->Dic_RolesNewMention.isAbsent());
    const Ref<RoleModel> first = player->getPlayerMainRole(), second = player->getRoleModelByNetID(2);
    EXPECT_EQ(
        change(R"({"修改佣兵":{"1":{"等级":3},"2":"删除","7":"删除","5":{"id":5}}})"), "佣兵删除 [2] 佣兵修改 [1,5] ");
    EXPECT_EQ(first->Lv, 3);
    EXPECT_TRUE(second->isRetired());
    EXPECT_EQ(writeJson(player->Dic_RolesNewMention), R"({"5":true})");
    EXPECT_EQ(change(R"({"佣兵":{"1":{"等级":4},"6":{"id":6}}})"), "佣兵修改 [1,6] ") << "a later list only adds";
    EXPECT_EQ(player->getRoleModelByNetID(1), first);
    EXPECT_EQ(player->roles().size(), 3u);
}

TEST_F(Player, FollowsBagAndStorage)
{
    change(R"({"背包":{"页数":1,"容量":20,"详情":{
        "1":{"类型":"道具","内容":{"id":3,"netid":7,"baseid":5,"数量":2}}, "2":null,
        "3":{"类型":"武器","内容":{"id":7,"名称":"剑"}}, "4":{"类型":"?","内容":{"id":8}}, "5":{"内容":{}}}}})");
    EXPECT_EQ(writeJson(player->Info背包), R"({"页数":1,"容量":20})");
    EXPECT_EQ(player->getItemByNetID(7)->Num, 2);
    EXPECT_EQ(player->getWeaponByNetID(7)->Name, "剑");
    EXPECT_FALSE(player->getArmorByNetID(7));
    EXPECT_TRUE(player->Dic_背包[4].isAbsent() && player->Dic_背包[5].isAbsent());

    EXPECT_EQ(change(R"({"修改背包":{"页数":2,"3":"删除","8":{"类型":"道具","内容":{"id":9,"baseid":5,"数量":3}}}})"),
        "背包升级 背包修改 3 背包修改 8 ");
    EXPECT_EQ(player->Info背包["页数"], 2);
    EXPECT_FALSE(player->getWeaponByNetID(7));
    EXPECT_EQ(player->getItemNumByBaseID(5), 5);
    EXPECT_EQ(player->getItemsArrByBaseID(5)->length(), 2);
    EXPECT_EQ(player->getItemByBaseID(5)->NetID, 7);

    EXPECT_EQ(change(R"({"修改仓库":{"1":{"类型":"素材","内容":{"id":4,"baseid":1,"数量":1}}}})"), "仓库修改 1 ")
        << "also before the storage itself has come";
    EXPECT_FALSE(player->getMatByNetID(4)) << "the bag is what counts";
}

TEST_F(Player, ChoosesTheAssistant)
{
    EXPECT_EQ(change(R"({"当前古神":2})"), "玩家当前古神改变 ");
    EXPECT_FALSE(player->nowAssis);
    change(R"({"古神":{"当前古神":1,"拥有古神":{"1":{"等级":3},"2":{"等级":4}}}})");
    const Ref<AssistanceModel> assistant = player->nowAssis;
    assistant->nowPower(150);
    EXPECT_EQ(assistant->nowPower(), 100);
    change(R"({"当前古神":2})");
    EXPECT_EQ(player->nowAssis, assistant);
    EXPECT_EQ(assistant->lv, 4);
    assistant->maxPower(60);
    EXPECT_EQ(assistant->nowPower(), 60) << "the rage stays, within its limits";
    assistant->nowPower(-5);
    EXPECT_EQ(assistant->nowPower(), 0);
    change(R"({"当前古神":0})");
    EXPECT_FALSE(player->nowAssis);
}

TEST_F(Player, HearsTheGoldComeIn)
{
    device.files().write(package.path + "/Sound/jinbishiqu.mp3", wave());
    SoundManagerMy::getInstance()->addSounds(list({ list({ "jinbishiqu" }) }));
    device.step(2);
    change(R"({"gold":5})");
    EXPECT_EQ(hear(device).first, 0) << "not at the login";
    change(R"({"gold":5})");
    EXPECT_NE(hear(device).first, 0);
}

TEST_F(Player, BeginsAnewAfterTheEnd)
{
    change(R"({"uid":5,"gold":5,"体力恢复时间":60,"新手指引进度":{"主线":3}})");
    device.step(31 * 2 + 5);
    EXPECT_EQ(player->Second_PyRecover, 58);
    player->destroyF();
    device.step(31);
    EXPECT_EQ(player->Second_PyRecover, 58);
    player = PlayerMain::getInstance();
    EXPECT_TRUE(player->ID == -1 && player->金币 == -1 && player->guidePosition["主线"] == 1);
}
