/*
 * Checks the town: the roads its people walk, locked buildings, the task mark, taps on buildings
 * and people, logging out, and the windows that open above it. The road test needs no device. The
 * fixtures enter the town in their constructors, so each test starts inside it, and TownWindows
 * enters with further progress so that all its buttons open something. Counts of living objects
 * show whether windows and people are really gone.
 */
#include "Games/Formation/ViewClass_formation.h"
#include "Games/Models/views/heroes/InfoWindow_Skill.h"
#include "Games/Town/CityRoads.h"
#include "Games/in_town.h"
#include "object/json.h"
#include "shell/MainManager.h"
#include "ui/MyView/BTN_Gpu.h"
#include "ui/MyView/LayerGpuManager.h"

// Each point is followed by a space, also the last one, so the expected roads end with a space and
// an empty road gives "".
static std::string join(const std::vector<int>& road)
{
    std::string text;
    for (const int point : road)
        text += std::to_string(point) + " ";
    return text;
}

TEST(TownRoads, LeadAroundTheLoopAndIntoBranches)
{
    // The main road is a loop in which 4 leads on to 1. Point 20 hangs on 2, and 22 and 23 hang on
    // 4 one after the other.
    const CityRoads roads(parseJson(R"({"主路": [1, 2, 3, 4], "支线": {"2": [20], "4": [22, 23]}})"));
    struct Case {
        int from;
        double choice;
        const char* road;
    };
    const Case cases[] = {
        { 1, 0.1, "" }, // The place where he stands
        { 1, 0.5, "2 3 " },
        { 1, 0.3, "2 20 " }, // The way on into the branch
        { 3, 0.99, "4 22 23 " },
        { 3, 0, "4 1 " }, // The way over the end of the list
        { 23, 0, "22 4 1 " }, // The way back from the branch first
        { 23, 0.99, "22 4 1 2 3 4 " }, // The way once around, and not into the branch again
        { 99, 0.5, "" },
    };
    // A road leaves out its starting place and follows the loop in one direction. From 3 the place
    // 1 is therefore reached over 4, not back over 2. An unknown place such as 99 gives an empty
    // road.
    for (const auto& [from, choice, road] : cases)
        EXPECT_EQ(join(roads.getRadomRoad(from, choice)), road) << from << " with " << choice;
    EXPECT_TRUE(CityRoads(nullptr).getRadomRoad(1, 0.5).empty());
}

class Town : public InTown {
protected:
    Town() { enter(); }
};

TEST_F(Town, SaysWhenALockedBuildingOpens)
{
    set("探索值", 2);
    // The level is 2, below both limits, and each message names the limit of its own building.
    tapBuilding("btn_仓库");
    EXPECT_EQ(said(), "暂未解锁，需【探索等级】达到6");
    answer(true);
    tapBar("btn_符文");
    EXPECT_EQ(said(), "暂未解锁，需【探索等级】达到7");
    answer(true);
    EXPECT_FALSE(town().busy());
    tapBar("btn_符文");
    EXPECT_NE(said(), "") << "the button answers only once";
}

TEST_F(Town, MarksItsTasksWhileARewardWaits)
{
    const Ref<BTN_Gpu> button = town().UI->getBtnByName("btn_任务");
    // The mark is one more child of the button, so the number without it is taken first and
    // compared with later.
    const auto bare = button->children().size();
    set("任务", parseJson(R"({"101":{"完成":true,"进度":"未领取"}})"));
    EXPECT_EQ(button->children().size(), bare + 1);
    set("任务", parseJson(R"({"101":{"完成":true,"进度":"已领取"}})"));
    EXPECT_EQ(button->children().size(), bare);
}

TEST_F(Town, OpensTheBuildingThatIsSeenUnderTheFinger)
{
    // The point is a quarter of the width from the left and 70% of the height down, taken from the
    // real bounds so that it follows the building if that is moved.
    const Rectangle barn = findNode("btn_仓库")->getBounds(nullptr); // The tent beside it is lower.
    play("tap " + std::to_string(barn.x + barn.width / 4) + " " + std::to_string(barn.y + barn.height * 0.7));
    EXPECT_TRUE(waitFor([] { return findNode("btn_批量") != nullptr; }));
}

TEST_F(Town, LetsTapsThroughItsPeopleAlsoAfterAWindowThatAnyTapCloses)
{
    town().city->addRole(1, record({ { "baseid", 811 }, { "nid", 1 } }));
    device.step(30);
    ASSERT_TRUE(topmost<Town_City_Role>());
    expectWarning("SWF_IconSkill"); // The small package has no pictures of skills.
    // The window has to close at a tap in both cases: with the town beneath it, and with the town
    // hidden.
    for (const bool showsTown : { true, false }) { // Where nothing takes touches, the tap counts as well.
        LayerGpuManager::instance->LayerView->visible(showsTown);
        make<InfoWindow_Skill>(make<SkillModel>(1002, 1));
        play("step 12 \n tap 568 440");
        EXPECT_FALSE(topmost<InfoWindow_Skill>()) << showsTown;
    }
    // Checked after the windows have closed, because people who take touches from then on would
    // catch taps meant for buildings.
    EXPECT_FALSE(topmost<Town_City_Role>()->touchable());
}

TEST_F(Town, WalksItsPeopleInOrder)
{
    Town_CityView& city = *town().city;
    // Adds the players 1 to 8. The long run that follows spreads them out, so that their order has
    // to change on the way.
    for (int player = 1; player < 9; ++player)
        city.addRole(player, record({ { "baseid", 811 }, { "nid", player } }));
    device.step(400);
    std::vector<Ref<Town_City_Role>> walkers;
    // Children are listed in drawing order. A greater y is nearer to the viewer and has to be
    // drawn later, so the walkers must be sorted by y in this list.
    for (const Ref<DisplayObject>& child : city.sprBack->children())
        if (auto* walker = dynamic_cast<Town_City_Role*>(child.get()))
            walkers.push_back(walker);
    ASSERT_GE(walkers.size(), 8u);
    EXPECT_TRUE(std::ranges::is_sorted(walkers, {}, [](const Ref<Town_City_Role>& one) { return one->y(); }));
    EXPECT_EQ(city.sprBack->children().back(), walkers.back()) << "somebody walks behind a building";
    // Writes the state and position of each walker into one text, so that a single comparison
    // notices any movement.
    const auto places = [&] {
        std::string text;
        for (const Ref<Town_City_Role>& one : walkers)
            text += one->toText().string() + std::to_string(one->x()) + "," + std::to_string(one->y()) + " ";
        return text;
    };
    const std::string before = places();
    // Stopped people must stay exactly where they are for 200 steps, and the same number of steps
    // has to move them again afterwards.
    town().onStopF(true);
    device.step(200);
    EXPECT_EQ(places(), before);
    town().onStopF(false);
    device.step(200);
    EXPECT_NE(places(), before);
}

TEST_F(Town, LeavesNothingBehindWhenThePlayerLogsOut)
{
    // Refers to the record of the class, not to a town, so its count can still be read when the
    // town is gone.
    const Class& hub = classOf<ViewClass_Town>();
    MainManager::getInstence()->MEM->dispatchF("返回登录界面");
    ASSERT_TRUE(waitFor(isReady));
    // Counts of living objects are not negative, so a sum of 0 means that none of the four types
    // is left.
    EXPECT_EQ(hub.live + classOf<Town_UI>().live + classOf<Town_CityView>().live + classOf<Town_City_Role>().live, 0);
    EXPECT_NE(asked("注销"), "");
    // A second login has to build a new town from nothing.
    play("tap btn_登录 \n wait node btn_战斗 20");
    EXPECT_TRUE(town().city->visible());
}

TEST_F(Town, EntersADungeonOnlyWithATeamAndAMap)
{
    // Without a formation the button explains itself and the player stays in town.
    PlayerMain::getInstance()->Dic_Formation = nullptr;
    tapBar("btn_战斗");
    EXPECT_EQ(said(), "需要先有编队才能进入副本！");
    answer(true);
    EXPECT_TRUE(town().city->visible());
}

class TownWindows : public InTown {
protected:
    TownWindows() { enter("1301"); }
    // Goes through all registered classes and names the panels of which at least one lives. An
    // empty text means that nothing is left, and a changed one that a window has opened.
    static std::string panels() // Panels that still exist.
    {
        std::string names;
        for (const Class* type : Class::all())
            if (type->isA(classOf<GamePanel>()) && type->live > 0)
                names += std::string(type->name) + " ";
        return names;
    }
};

TEST_F(TownWindows, RestUnderTheMall)
{
    tapBar("btn_阵型");
    ASSERT_TRUE(waitFor([] { return !LoadingSmall::One && findNode("btn_exit"); }));
    // The mall lies above the formation window here, so the key must not reach the window below.
    // After the mall is left, the same key closes that window.
    play("tap btn_钻石 \n step 20 \n key 16777238 \n step 3");
    EXPECT_TRUE(topmost<ViewClass_formation>()) << "the back key closed what lies below";
    play("tap btn_exit \n step 3 \n key 16777238 \n step 3");
    EXPECT_FALSE(topmost<ViewClass_formation>());
}

TEST_F(TownWindows, GoWithTheTown)
{
    expectWarning("MyViewEffect"); // Some are still appearing.
    for (const char* btn : { "btn_角色", "btn_装备", "btn_阵型", "btn_技能", "btn_符文", "btn_任务", "btn_商城",
             "btn_战斗", "btn_酒馆", "btn_仓库", "btn_宝石合成", "btn_商店", "btn_邮件", "btn_训练营", "btn_医院" }) {
        const std::string before = panels();
        // A name that the bar does not know belongs to a building in the city.
        town().UI->getBtnByName(btn) ? tapBar(btn) : tapBuilding(btn);
        EXPECT_TRUE(waitFor([] { return !LoadingSmall::One && findNode("btn_exit"); })) << btn;
        EXPECT_NE(panels(), before) << btn;
        // The town is destroyed while the window is still open, which has to take the window with
        // it.
        town().destroyF();
        EXPECT_TRUE(waitFor([] { return panels().empty(); }, 60)) << btn << " leaves " << panels(); // Motions end.
        EXPECT_EQ(said(), "") << btn;
        // Enters the town again, since the next button needs a living one.
        MainManager::getInstence()->MEM->dispatchF("大厅_进入");
        ASSERT_TRUE(waitFor([] { return town().UI && !town().busy(); }));
    }
}
