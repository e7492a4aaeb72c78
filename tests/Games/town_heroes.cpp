#include "Games/Models/WeaponModel.h"
#include "Games/Models/views/heroes/HeadIconModel.h"
#include "Games/Models/views/heroes/InfoWindow_Role.h"
#include "Games/Models/views/heroes/RoleListModel.h"
#include "Games/Models/views/things/InfoWindow_Equip.h"
#include "Games/Models/views/things/PackageModel.h"
#include "Games/Town/TownV_Roles.h"
#include "Games/in_town.h"
#include "StaticDatas/tables.h"
#include "object/json.h"
#include "shell/Keyboard.h"
#include "ui/Tools/AlertSmall.h"

class HeroScreen : public InTown {
protected:
    HeroScreen() { enter(); }
    void openScreen(const char* btn)
    {
        tapBar(btn);
        ASSERT_TRUE(waitFor([] { return topmost<TownV_Roles>() && !topmost<TownV_Roles>()->busy(); }));
    }
    static std::string hero() { return topmost<TownV_Roles>()->nowRoleModel->Name.string(); }
    int cellOf(const std::function<bool(const Value&)>& isIt) // A cell of the bag's first page.
    {
        PackageModel& bag = *topmost<PackageModel>();
        for (int index = 0; bag.cell(index); ++index)
            if (bag.cell(index)->obj && isIt(bag.cell(index)->obj))
                return index;
        throw Error("there is no such thing in the bag");
    }
    void tapCell(int index)
    {
        topmost<PackageModel>()->FunSelect(index);
        device.step(3);
    }
};

TEST_F(HeroScreen, KeepsTheChosenHeroWhenThePanelBesideHimChanges)
{
    openScreen("btn_角色");
    EXPECT_EQ(hero(), "艾登");
    topmost<RoleListModel>()->onClickNetid(3);
    const std::string chosen = hero();
    EXPECT_NE(chosen, "艾登");
    TownV_Roles* const screen = topmost<TownV_Roles>();
    tapBar("btn_装备");
    EXPECT_TRUE(topmost<PackageModel>());
    EXPECT_FALSE(topmost<RoleListModel>());
    tapBar("btn_角色");
    EXPECT_EQ(topmost<TownV_Roles>(), screen);
    EXPECT_EQ(hero(), chosen);
    tapBar("btn_战斗");
    EXPECT_FALSE(topmost<TownV_Roles>());
}

TEST_F(HeroScreen, TellsNullToItsOwnerHoweverItIsLeft) // The owner may be a script that takes one value.
{
    for (const std::string& way : { std::string("tap btn_exit"), "key " + std::to_string(Keyboard::BACK) }) {
        std::string heard;
        make<TownV_Roles>(Function([&](Arguments given) {
            for (const Value& one : given)
                heard += one.toText().string();
        }),
            "装备");
        ASSERT_TRUE(waitFor([] { return topmost<TownV_Roles>() && !topmost<TownV_Roles>()->busy(); }));
        play(way + "\n step 3");
        EXPECT_FALSE(topmost<TownV_Roles>()) << way;
        EXPECT_EQ(heard, "null") << way;
    }
}

TEST_F(HeroScreen, DressesAHeroAndUsesThings)
{
    openScreen("btn_装备");
    const Ref<RoleModel> main = PlayerMain::getInstance()->getPlayerMainRole();
    play("tap btn_全部卸下 \n step 3");
    EXPECT_TRUE(main->DicEquipe["武器"].isAbsent()) << said();
    tapCell(cellOf([&](const Value& thing) {
        const auto* weapon = thing.as<WeaponModel>();
        return weapon && weapon->RoleID <= 0 && weapon->isFitJob(main->baseID);
    }));
    ASSERT_TRUE(topmost<InfoWindow_Equip>());
    play("tap btn_装备 \n step 3");
    EXPECT_FALSE(main->DicEquipe["武器"].isAbsent()) << said();
    EXPECT_FALSE(topmost<InfoWindow_Equip>());
    play("tap e_wea1 \n tap e_wea1 \n step 12 \n tap btn_卸下 \n step 3");
    EXPECT_TRUE(main->DicEquipe["武器"].isAbsent()) << said();

    tapCell(cellOf([](const Value& thing) { return thing["Type"] == "食物"; }));
    play("server silent 122 \n tap btn_使用 \n step 3");
    EXPECT_EQ(said(), "busy");
    play("key " + std::to_string(Keyboard::BACK) + " \n step 3");
    EXPECT_FALSE(topmost<TownV_Roles>());
    EXPECT_EQ(said(), "") << "nobody would take the indicator away";
    EXPECT_TRUE(town().city->visible() && !town().busy());
}

TEST_F(HeroScreen, TakesNoPriceThatThePlayerHasNotSeen)
{
    const std::string uid = std::to_string(PlayerMain::getInstance()->ID);
    play(R"(server change {"修改背包":{"17":{"类型":"武器","内容":{"id":9001,"baseid":1,"等级":3,"品质":2,"uid":)" + uid
        + R"(}},"18":{"类型":"道具","内容":{"id":9002,"baseid":10812,"数量":10}}}})");
    openScreen("btn_装备");
    tapCell(16);
    play("tap btn_辨识 \n wait node btn_是 \n step 12");
    tables::replace("SData_Identify", parseJson(R"({"99":{"2":5000}})"));
    play("tap btn_是 \n step 12");
    EXPECT_EQ(asked("辨识"), "");
    AlertSmall::clearAllF();

    tapCell(17);
    EXPECT_NE(said().find("x10"), std::string::npos) << said();
    tables::replace("SData_Other", parseJson(R"({"碎片合成":{"佣兵合成所需碎片":10,"2品质佣兵合成所需金币":50000}})"));
    answer(true);
    EXPECT_EQ(asked("125 "), "");
}

TEST_F(HeroScreen, StaysUnderTheMall)
{
    openScreen("btn_角色");
    play("tap btn_钻石 \n wait node slide_商品 \n step 5 \n key " + std::to_string(Keyboard::BACK) + " \n step 3");
    EXPECT_TRUE(topmost<TownV_Roles>());
}

TEST_F(HeroScreen, KeepsTheMainHero)
{
    openScreen("btn_角色");
    asked("");
    play("tap btn_解雇 \n step 3");
    EXPECT_EQ(asked("115"), "");
    device.step(90); // The notice goes.
    topmost<RoleListModel>()->onClickNetid(3);
    const auto isInParty = [] { // The hero's window shows it.
        return topmost<HeadIconModel>(
            [](HeadIconModel& head) { return head.visible() && head.rm && head.rm->NetID == 3; },
            topmost<InfoWindow_Role>());
    };
    EXPECT_TRUE(isInParty());
    play("tap btn_解雇 \n step 3");
    answer(true);
    EXPECT_FALSE(PlayerMain::getInstance()->getRoleModelByNetID(3)) << said();
    EXPECT_EQ(said(), "获得物品：\n金币 x100");
    EXPECT_FALSE(isInParty());
    EXPECT_EQ(hero(), "艾登");
}
