/*
 * Plays the task window and the activity window on a simulated device with scripted server
 * answers. The tests store the tables in the SData singletons, bring in the player's record with
 * change(), and only then make the window, which reports its end through a callback that counts in
 * closed. play() runs taps, drags and server answers as a script. asked() then tells what reached
 * the server and said() what the player was told. Because asked() also uses up what it returns, a
 * call whose result is dropped clears older requests before the next check.
 */
#include "Games/Activity/Activity_LoginGift.h"
#include "Games/Activity/ViewClass_Activity.h"
#include "Games/Models/views/things/InfoWindow_Item.h"
#include "Games/Task/ViewClass_TaskView.h"
#include "Games/things.h"
#include "ui/Tools/AlertSmall.h"

class TownBoard : public Things {
protected:
    // A node that does not exist counts as hidden, so a false result does not tell the two cases
    // apart.
    static bool shows(const std::string& path)
    {
        const Ref<DisplayObject> node = findNode(path);
        return node && node->visible();
    }
    // A failed ASSERT leaves only this helper, not the test that called it. The lambda looks for
    // the button before it asks the window, so the window is not touched before there is one.
    void openActivities(const std::string& table)
    {
        SData_Activity::getInstance()->Arr = parseJson(table);
        make<ViewClass_Activity>([this] { ++closed; });
        ASSERT_TRUE(waitFor([] { return findNode("btn_exit") && !topmost<ViewClass_Activity>()->busy(); }));
        device.step(2);
    }

    // A count instead of a flag, so that a window which reports its end twice is noticed.
    int closed = 0;
};

TEST_F(TownBoard, ListsTasksByWhatThePlayerCanDo)
{
    const Value tasks = parseJson(R"({"2":{"进度":{}},"9":{"完成":false},"10":{},"30":{"完成":true,"进度":"已领取"},
        "31":{"完成":true,"进度":"未领取"},"4":{"完成":true,"进度":"未领取"}})");
    // Rewards that wait come first, then unfinished tasks, then claimed ones. Inside a group the
    // ids follow their order as text, not as numbers: "31" comes before "4", and "10" before "2"
    // and "9".
    EXPECT_EQ(ViewClass_TaskView::orderOf(tasks), (std::vector<int>{ 31, 4, 10, 2, 9, 30 }));
    EXPECT_TRUE(ViewClass_TaskView::orderOf(nullptr).empty());
}

TEST_F(TownBoard, PaysForTasks)
{
    // Task 2 has neither contents nor rewards, so its row has to cope with both being absent.
    SData_Task::getInstance()->Dic = parseJson(R"({"1":{"类型":1,"名称":"贼","内容":{"1001":10},"奖励":
        [{"类型":"金币","数量":5}],"地点":"塔"},"2":{"类型":2,"名称":"灯"}})");
    change(R"({"任务":{"1":{"进度":{"剩余数量":3}},"2":{"完成":true,"进度":"未领取"}}})");
    make<ViewClass_TaskView>([this] { ++closed; });
    ASSERT_TRUE(waitFor([] { return shows("btn_领取"); }));
    // The record holds what remains, the row shows what is done: 10 - 3 = 7. Task 1 is in the
    // second row because task 2 has a reward waiting.
    EXPECT_EQ(text("slide_任务/#2/#2/#2/#1/tx_进度"), "进度：7/10");
    EXPECT_TRUE(findNode("slide_任务/#2/#2/#2/#1/icon1") && !findNode("slide_任务/#2/#2/#2/#1/icon2"));
    asked("");
    play(R"(server answer 110 {"结果": false, "失败原因": "背包满了"})");
    play("tap slide_任务/#2/#2/#1/#1/btn_领取 \n step 3");
    EXPECT_EQ(asked("110 ") + said(), "110 {\"操作\":\"领取\",\"任务\":2}\n背包满了");
    answer(true);
    EXPECT_TRUE(shows("btn_领取"));
    play(R"(server answer 110 {"结果": true})");
    // The record says that the reward is claimed before the successful answer comes, so the row
    // can show its mark instead of the button afterwards.
    change(R"({"修改任务":{"2":{"完成":true,"进度":"已领取"}}})");
    play("tap btn_领取 \n step 3");
    EXPECT_TRUE(!shows("btn_领取") && shows("slide_任务/#2/#2/#1/#1/_已领取"));
    play("tap btn_exit \n step 2");
    EXPECT_EQ(closed, 1);
}

TEST_F(TownBoard, ScrollsUnderAFingerThatBeginsOnAReward)
{
    std::string table, tasks;
    // Builds the ids 1 to 9, enough rows to scroll. Each entry but the first starts with a comma,
    // as in ,"2":{...}.
    for (char id = '1'; id <= '9'; ++id) {
        const std::string before = (id == '1' ? "\"" : ",\"") + std::string(1, id);
        table += before + R"(":{"类型":2,"名称":"灯","奖励":[{"类型":"道具","baseid":1,"数量":5}]})";
        tasks += before + R"(":{"进度":{}})";
    }
    SData_Task::getInstance()->Dic = parseJson("{" + table + "}");
    change((R"({"任务":{)" + tasks + "}}").c_str());
    make<ViewClass_TaskView>([this] { ++closed; });
    ASSERT_TRUE(waitFor([] { return findNode("slide_任务/#2/#2/#2/#1/icon1") != nullptr; }));
    device.step(30);
    const Ref<DisplayObject> second = findNode("slide_任务/#2/#2/#2/#1/icon1");
    const double before = second->localToGlobal({}).y;
    // The tap proves that the icon takes touches itself. Without that, the drag below would not
    // show that a list scrolls under a touch that belongs to a reward.
    play("tap slide_任务/#2/#2/#2/#1/icon1 \n step 2");
    EXPECT_TRUE(topmost<InfoWindow_Item>());
    play("tap tx_介绍 \n step 5 \n drag slide_任务/#2/#2/#2/#1/icon1 300,100 6 \n step 2");
    // A smaller y is higher on the screen, so the row has to move up by more than 20.
    EXPECT_LT(second->localToGlobal({}).y, before - 20);
    EXPECT_FALSE(topmost<InfoWindow_Item>());
}

TEST_F(TownBoard, CanBeLeftWithoutActivities)
{
    openActivities("[]");
    play("tap btn_exit \n step 2");
    EXPECT_EQ(closed, 1);
}

TEST_F(TownBoard, MarksTheDaysOfTheSignIn)
{
    // Writes one character for each of the first four days, "x" for a day with its mark and "-"
    // for one without.
    const auto marks = [] {
        std::string all;
        for (const char* day : { "1", "2", "3", "4" })
            all += shows(std::string("slide_签到/#1/#2/#") + day + "/_on") ? "x" : "-";
        return all;
    };
    change(R"({"活动":{"签到":{"天数":3,"可领":true}}})");
    // Day 5 is left out, and the last activity has no type. The window has to open with both.
    const char* table = R"([{"名称":"签到","界面":"V_签到","类型":"签到","详情":{"1":{"类型":"金币","数量":1},
        "2":{"类型":"金币","数量":1},"3":{"类型":"金币","数量":1},"4":{"类型":"金币","数量":1},"6":{"类型":"金币","数量":1}}},
        {"名称":"包","界面":"V_礼包","类型":"礼包","标题":"包","商品":[1,2]},{"名称":"?","界面":"V_无"}])";
    SData_Activity::getInstance()->Dic_goods = parseJson(R"({"1":{"货币":"钻石","价格":50},
        "2":{"货币":"金币","价格":5,"结束时间":"2000-01-01 00:00"}})");
    openActivities(table);
    // Day 3 can still be claimed, so only days 1 and 2 are marked. Once it is claimed, the same
    // count of 3 marks three days.
    EXPECT_EQ(marks(), "xx--");
    // Children with a higher index are drawn later, so the exit needs a higher index than the
    // panel.
    const Ref<DisplayObject> panel = topmost<Activity_LoginGift>(), exit = findNode("btn_exit/btn_exit")->parent();
    EXPECT_LT(panel->parent()->getChildIndex(panel), panel->parent()->getChildIndex(exit)) << "it would cover the exit";
    EXPECT_FALSE(findNode("slide_签到/#1/#2/#5"));
    play(R"(server answer 127 {"结果": true})");
    play("tap btn_领取 \n step 3");
    AlertSmall::clearAllF();
    EXPECT_NE(asked("127 "), "");
    change(R"({"活动":{"签到":{"天数":3,"可领":false},"礼包":{"1":{"可购买":2},"2":{"可购买":1}}}})");
    EXPECT_EQ(marks(), "xxx-");
    play("tap btn_领取 \n step 3");
    EXPECT_EQ(asked("127 "), "") << "the next gift comes tomorrow";
    // Finds the day that carries the glowing clip and returns the label beside it in the same
    // parent.
    const auto light = [] {
        const auto* clip = topmost<SwfSprite>([](SwfSprite& one) { return one.classLink == "mc_7天可领特效"; });
        return clip->parent()->getChildByName("tx_天");
    };
    change(R"({"活动":{"签到":{"天数":4,"可领":true},"礼包":{"1":{"可购买":2},"2":{"可购买":1}}}})");
    EXPECT_EQ(marks(), "xxx-");
    EXPECT_EQ(Value(light())["text"].text(), "第4天") << "midnight has passed";

    play("tap 230 230 \n step 3"); // The packs
    EXPECT_EQ(text("slide_礼包/#1/#2/#1/#1/tx_priceSum"), "2");
    asked("");
    play("tap slide_礼包/#1/#2/#1/#1/btn_购买 \n step 3");
    EXPECT_EQ(said(), "确认消耗50钻石购买该礼包吗？");
    answer(false);
    EXPECT_EQ(asked("132 "), "");
    play("tap slide_礼包/#1/#2/#1/#1/btn_购买 \n step 3");
    // The price changes while the question is still open. A yes to 50 must not buy for 70, so
    // nothing is sent until the player has been asked again.
    SData_Activity::getInstance()->Dic_goods = parseJson(R"({"1":{"货币":"钻石","价格":70},
        "2":{"货币":"金币","价格":5,"结束时间":"2000-01-01 00:00"}})");
    answer(true);
    AlertSmall::clearAllF();
    EXPECT_EQ(asked("132 "), "") << "he was asked about 50";
    play("step 12 \n tap slide_礼包/#1/#2/#1/#1/btn_购买 \n step 3");
    EXPECT_EQ(said(), "确认消耗70钻石购买该礼包吗？");
    play(R"(server answer 132 {"结果": true})");
    answer(true);
    EXPECT_EQ(asked("132 "), "132 {\"操作\":\"购买\",\"礼包id\":1}\n");
    asked("");
    // The record would still allow one purchase of pack 2, but its end lies in the year 2000.
    play("tap slide_礼包/#1/#2/#2/#1/btn_购买 \n step 3");
    EXPECT_EQ(asked("132 "), "") << "its time is over";
    play("tap btn_exit \n step 2");
    EXPECT_EQ(closed, 1);
}
