// The screen of a fight, as a player meets it in a dungeon.

#include "Games/Fights/Stage/Fight_View_Package.h"
#include "Games/Fights/Stage/Fight_selectTarMc.h"
#include "Games/Fights/Stage/ViewClass_FightMain.h"
#include "Games/Fights/fight_words.h"
#include "Games/Models/records.h"
#include "Games/Models/views/heroes/InfoWindow_Skill.h"
#include "Games/dungeon.h"
#include "shell/Tool_Function.h"

class FightScreen : public Dungeon {
protected:
    static ViewClass_FightMain* view() { return topmost<ViewClass_FightMain>(); }
    static Fight& fight() { return *view()->fight; }
    static bool isHerosTurn() { return view() && fight().isWaitingSelect && fight().nowRole->camp == 1; }

    void meet(const char* square)
    {
        const Value place = parseJson(square);
        MainManager::getInstence()->MEM->dispatchF(
            "副本-碰到敌人", Value(screen().Map).call("getEventByRC", { place[0], place[1] }));
        ASSERT_TRUE(waitFor(isHerosTurn, 2000)) << log;
        device.step(3);
    }
    // The enemies have one point of life left, and can't dodge any more.
    static void weaken()
    {
        for (const Ref<Fight_Role>& one : fight().fighters())
            if (one->camp == 2) {
                one->change属性(attr::hp, 1, true);
                one->change属性(attr::闪避, -1000, true);
            }
    }
    void win()
    {
        while (view()) {
            if (!waitFor([] { return !view() || isHerosTurn(); }, 2000))
                break;
            if (!view())
                break;
            weaken();
            device.step(3);
            play("tap skill1 \n step 5");
        }
        ASSERT_TRUE(waitFor([] { return ViewClass_Fuben::instance && ViewClass_Fuben::instance->UI; }, 2000)) << log;
    }
};

TEST_F(FightScreen, LeadsBackToTheDungeonAndLeavesNothingBehind)
{
    enter(1101);
    std::map<const Class*, int> before;
    for (const char* square : { "[12,8]", "[25,10]" }) {
        meet(square);
        win();
        EXPECT_NE(asked("战斗结束").find(R"("战斗结果":true)"), std::string::npos);
        std::map<const Class*, int> now;
        for (const Class* type : Class::all())
            if (type->name.starts_with("Fight") || type->name == "MyMC" || type->name == "FIght_HurtHp")
                now[type] = type->live;
        for (const auto& [type, live] : now)
            EXPECT_TRUE(before.empty() || live <= before[type]) << type->name << " " << live;
        before = now;
    }
    for (const auto& [id, hero] : entriesOf(ViewClass_Fuben::DicRoles)) {
        EXPECT_GT(hero["infoTemp"]["hp"].number(), 0);
        EXPECT_LE(hero["infoTemp"]["hp"].number(), hero["infoTemp"]["hpMax"].number());
    }
}

TEST_F(FightScreen, AsksWhomASkillShallStrikeIfItCanChoose)
{
    enter(1101);
    meet("[12,8]");
    compiled(fight().nowRole->skills.front())->canSelectTar = true;
    weaken();
    play("tap skill1 \n step 3");
    ASSERT_TRUE(isHerosTurn()) << "it waits for the target";
    const Ref<DisplayObject> marker = Fight_selectTarMc::ArrMc->at(2).to<Ref<DisplayObject>>();
    const Point place = Tool_Function::localToGlobal(marker, 0, 0);
    play("tap " + numberToString(place.x) + " " + numberToString(place.y));
    EXPECT_TRUE(waitFor([] { return fight().getRoleByPostion(2, 2)->isDead; })) << log;
    EXPECT_EQ(Fight_selectTarMc::ArrMc->length(), 0);
}

TEST_F(FightScreen, LetsTheGodActThroughAHero)
{
    enter(1101);
    meet("[12,8]");
    player->nowAssis->nowPower(50);
    for (const Ref<Fight_Role>& one : fight().fighters()) // Who knows no magic lends him no more than his hand.
        one->change属性(one == fight().nowRole ? attr::魔攻 : attr::闪避, one == fight().nowRole ? 0 : -1000, true);
    const Ref<Fight_Role> enemy = fight().getRoleByPostion(2, 2);
    enemy->change属性(attr::hp, 200, true);
    const Point icon = Tool_Function::localToGlobal(findNode("技能图标"), 20, 20);
    const std::string place = numberToString(icon.x) + " " + numberToString(icon.y);
    play("press " + place + " \n step 20 \n release " + place + " \n step 3");
    EXPECT_TRUE(topmost<InfoWindow_Skill>()) << "held, it is explained";
    EXPECT_EQ(player->nowAssis->nowPower(), 50);
    const Ref<Fight_Role> hero = fight().nowRole;
    play("step 12 \n tap btn_跳过 \n step 3");
    EXPECT_FALSE(topmost<InfoWindow_Skill>());
    EXPECT_EQ(fight().nowRole, hero) << "that tap was for the explanation";
    play("tap 技能图标");
    EXPECT_TRUE(waitFor([&] { return enemy->isDead; })) << log;
    EXPECT_LT(player->nowAssis->nowPower(), 50);
}

TEST_F(FightScreen, ShowsTheBagWhichClosesStepByStep)
{
    enter(1101);
    meet("[12,8]");
    play("tap btn_背包 \n wait node SBtn_分页 \n step 5");
    topmost<PackageModel>()->FunSelect(1);
    device.step(5);
    play("tap btn_使用 \n step 5");
    EXPECT_EQ(asked("使用道具"), "") << "he is well";
    play("tap 40 300 \n step 5");
    EXPECT_FALSE(findNode("btn_使用"));
    EXPECT_TRUE(topmost<Fight_View_Package>());
    play("tap 320 300 \n step 5");
    EXPECT_TRUE(topmost<Fight_View_Package>()) << "he missed a thing";
    play("tap 40 300 \n step 5");
    EXPECT_FALSE(topmost<Fight_View_Package>());
    EXPECT_TRUE(isHerosTurn());
}

TEST_F(FightScreen, LetsThePartyFleeWithASmokeBomb)
{
    enter(1101);
    meet("[12,8]");
    play("tap btn_逃跑 \n wait node btn_item \n step 12 \n tap btn_item \n tap btn_ok");
    ASSERT_TRUE(waitFor([] { return ViewClass_Fuben::instance && ViewClass_Fuben::instance->UI; }, 2000)) << log;
    EXPECT_NE(asked("战斗结束").find(R"("逃跑":true)"), std::string::npos);
    EXPECT_TRUE(ViewClass_Fuben::mapData["事件"]["12:8"]["flag"].isAbsent()) << "the monster stands there again";
}

TEST_F(FightScreen, TellsWhenNobodyHeardOfAVictory)
{
    enter(1101);
    meet("[12,8]");
    weaken();
    play("server answer 106 {\"结果\": false, \"失败原因\": \"账号异常\"} \n tap skill1");
    ASSERT_TRUE(waitFor([] { return said() == "账号异常"; }, 2000)) << said() << log;
    ASSERT_TRUE(waitFor([] { return ViewClass_Fuben::instance && ViewClass_Fuben::instance->UI; }, 2000)) << log;
}

TEST_F(FightScreen, SkipsOneTurnWithADoubleTap)
{
    enter(1101);
    meet("[12,8]");
    const auto skip = [&] {
        const Ref<Fight_Role> hero = fight().nowRole;
        play("tap btn_跳过");
        return waitFor([&] { return isHerosTurn() && fight().nowRole != hero; }, 30);
    };
    EXPECT_TRUE(skip());
    EXPECT_FALSE(skip()) << "nobody has seen yet whose turn it is";
    EXPECT_TRUE(skip());
}

TEST_F(FightScreen, EndsTheRunWhenThePartyHasFallen)
{
    enter(1101);
    meet("[12,8]");
    for (const Ref<Fight_Role>& one : fight().fighters())
        if (one->camp == 1)
            one->onRealDeadF();
    play("tap btn_跳过");
    EXPECT_TRUE(waitFor([] { return static_cast<bool>(findNode("btn_离开")); }, 2000)) << log;
    EXPECT_FALSE(ViewClass_Fuben::instance);
}
