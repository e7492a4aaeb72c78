/*
 * Tests the choice of a dungeon and its missions: which mission is selected, what the chests show,
 * dragging the list, leaving, and how explored a mission counts. The player enters the town with
 * progress up to mission 1204, and openSelection() waits until the window is no longer busy.
 * missions() looks up the current list on each call, so no test keeps a reference to a list that
 * may be replaced.
 */
#include "Games/Fuben/exploration.h"
#include "Games/Town/AlertWindow_getGift.h"
#include "Games/Town/Town_SelectFuben.h"
#include "Games/Town/Town_opition.h"
#include "Games/Town/missionSelect.h"
#include "Games/Town/missions.h"
#include "Games/in_town.h"
#include "object/json.h"

class DungeonSelection : public InTown {
protected:
    DungeonSelection() { enter("1204"); }
    void openSelection()
    {
        tapBar("btn_战斗");
        ASSERT_TRUE(waitFor([] { return topmost<Town_SelectFuben>() && !topmost<Town_SelectFuben>()->busy(); }));
    }
    // Needs an open selection window, since the result is dereferenced unchecked.
    static missionSelect& missions() { return *topmost<missionSelect>(); }
};

TEST_F(DungeonSelection, ChoosesTheLastOpenMissionAndRemembersWhatTheServerSaid)
{
    openSelection();
    ASSERT_TRUE(missions().one(missions().now));
    EXPECT_EQ(missions().one(missions().now)->ID, 1204);
    EXPECT_NE(asked("117"), "");
    play("tap btn_副本1 \n step 5");
    EXPECT_EQ(missions().one(missions().now)->ID, 1105);
    // Clears the requests, so that the check after returning to dungeon 2 shows that its data is
    // not asked for a second time.
    asked("");
    play("tap btn_副本2 \n step 5");
    EXPECT_EQ(missions().one(missions().now)->ID, 1204);
    EXPECT_EQ(asked("117"), "");
    // A locked dungeon only gives the message. The selected mission stays 1204.
    play("tap btn_副本3 \n step 5");
    EXPECT_EQ(said(), "解锁需要探索等级11!");
    answer(true);
    EXPECT_EQ(missions().one(missions().now)->ID, 1204);
}

TEST_F(DungeonSelection, ShowsWhatTheChestOfEachMissionHolds)
{
    openSelection();
    play("tap btn_副本1 \n step 5");
    // Indices start at 0, so the selected mission 1105 has index 4 and the loop visits 4, 3 and 2.
    for (int index = missions().now; index > 1; --index) { // The chosen one first, whose frame lies over it.
        const Point chest = missions().one(index)->chestPlace();
        const std::string tap = "tap " + std::to_string(chest.x) + " " + std::to_string(chest.y);
        play(tap + " \n step 3 \n " + tap + " \n step 3");
        ASSERT_TRUE(topmost<AlertWindow_getGift>()) << index << ": a double tap doesn't close it";
        play("tap btn_ok \n step 3");
    }
    // Looking into the chests of other missions must not select them.
    EXPECT_EQ(missions().now, 4);

    const Ref<missionSelectOne> last = missions().one(4);
    tapOn(*topmost<DisplayObject>([](DisplayObject& part) { return part.name == "_lock"; }, last.get()));
    EXPECT_TRUE(topmost<AlertWindow_getGift>()) << "its padlock is a part of the chest";
}

TEST_F(DungeonSelection, FollowsAFingerThatBeginsOnAChest)
{
    openSelection();
    // Asks for the place anew on each call, while from below keeps the place before the drag.
    const auto chest = [] { return missions().one(missions().now)->chestPlace(); };
    const Point from = chest();
    const auto write = [](const Point& place) { return std::to_string(place.x) + "," + std::to_string(place.y); };
    play("drag " + write(from) + " " + write(from + Point{ 200, 0 }) + " 10 \n step 20");
    // The finger moves 200 to the right. Half of that is enough, which leaves room for the
    // distance before a drag is recognised.
    EXPECT_GT(chest().x, from.x + 100);
    EXPECT_FALSE(topmost<AlertWindow_getGift>()) << "that was no tap";
}

TEST_F(DungeonSelection, LeavesByItsButtonsWithNothingLeft)
{
    openSelection();
    // The second tap hits the place where the exit was, and must not open what lies there in town.
    tapOn(*findNode("btn_exit"), 2);
    EXPECT_FALSE(topmost<Town_SelectFuben>() || topmost<Town_opition>()) << "the settings lie below it";
    EXPECT_TRUE(town().city->visible() && !town().busy());
    EXPECT_EQ(classOf<missionSelectOne>().live, 0);

    play(R"(server answer 106 {"结果": false, "失败原因": "体力不足"})");
    openSelection();
    play("tap btn_进入关卡 \n step 3");
    EXPECT_EQ(said(), "体力不足");
    answer(true);
    EXPECT_TRUE(topmost<Town_SelectFuben>());
}

TEST_F(DungeonSelection, StaysInSightUntilTheMapIsThere)
{
    openSelection();
    play("tap btn_进入关卡");
    // Waits for whichever comes first, the town leaving the views or the button disappearing. If
    // the button goes first, the town is still there and the check below fails.
    ASSERT_TRUE(waitFor(
        [] { return Controller_Main::getInstance()->dicView->get("大厅").isAbsent() || !findNode("btn_进入关卡"); }));
    EXPECT_TRUE(Controller_Main::getInstance()->dicView->get("大厅").isAbsent()) << "the town flashes up in between";
}

TEST_F(DungeonSelection, TellsHowMuchOfAMissionIsExplored)
{
    struct Case {
        const char* record;
        double degree;
        bool isNew;
    };
    // With two true entries out of four, rooms and boxes together, the degree is 0.5. A claimed
    // exploration reward makes it 1 whatever the rooms say. A mission is new while its record is
    // null or its 通关 is 0.
    const Case cases[] = {
        { "null", 0, true },
        { R"({"通关": 0})", 0, true },
        { R"({"通关": 1, "状态": {}})", 0, false },
        { R"({"通关": 1, "状态": {"room": {"1:1": true, "2:1": false}, "box": {"3:3": true, "4:4": false}}})", 0.5,
            false },
        { R"({"通关": 1, "状态": {"room": {"1:1": false}}, "探索奖励": true})", 1, false },
    };
    for (const auto& [record, degree, isNew] : cases) {
        PlayerMain::getInstance()->Dic_Fuben = dictionary({ { 1101, parseJson(record) } });
        EXPECT_EQ(Exploration::degree(PlayerMain::getInstance()->Dic_Fuben[1101]), degree) << record;
        EXPECT_EQ(Missions::isNew(1101, Missions::row(1, 1101)), isNew) << record;
    }
    // In floating point 0.58 * 100 is slightly less than 58, so cutting off the decimals would
    // show 57%.
    EXPECT_EQ(Exploration::percent(29 / 50.0), "58%") << "in town as in the dungeon";
}
