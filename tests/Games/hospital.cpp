/*
 * Checks the hospital, where a hero's traits are locked, unlocked or cured for a price. The tests
 * open the view, choose the hero in its list, tap the button of a trait's slot and answer the
 * question that comes up. Only a yes may send request 119, and the price in the question has to be
 * the one that is charged. Tests have to enter first, because the slots belong to the window that
 * the view opens.
 */
#include "Games/Hospital/Hospital_WinCure.h"
#include "Games/Hospital/ViewClass_Hospital.h"
#include "Games/screens.h"
#include "StaticDatas/tables.h"

namespace {

class Hospital : public Screens {
protected:
    Hospital()
    {
        load({ "SWF_IconHead2" });
        // The prices lie in the same table as the traits, under 医院, so replacing the table changes
        // both.
        tables::replace("SData_Trait", parseJson(R"({"3":{"名称":"三"},"21":{"名称":"二一"},"105":{"名称":"一零五"},
            "1023":{"名称":"懒"},"医院":{"锁定券":1,"锁定金币":500,"3":{"治疗券":4,"金币":900}}})"));
        change(R"({"佣兵":{"7":{"id":7,"baseid":811,"昵称":"甲","特质":{"正面":{"3":{},"21":{"锁定":true},"105":{}},
            "负面":{"1023":{}}}}}})");
    }
    // Opens the view, waits for the list that comes later, and chooses the hero. Requests made
    // until then are dropped.
    void enter()
    {
        make<ViewClass_Hospital>([this] { isClosed = true; });
        ASSERT_TRUE(waitFor([] { return topmost<RoleListModel>() != nullptr; }));
        topmost<RoleListModel>()->onClickNetid(7);
        asked("");
    }
    // The reference belongs to the window on top, so it is fetched anew for each check and not
    // kept.
    static hospital_traitOne& slot(const char* name)
    {
        return *find<hospital_traitOne>(*topmost<hospital_roleWin>(), name);
    }
    // Taps a button of a slot; gives what the question says, and what is sent for a yes.
    std::string treat(const std::string& name)
    {
        play("tap " + name + "/btn_锁 \n step 3");
        const auto* question = topmost<Hospital_WinCure>();
        if (!question)
            return "nothing";
        const std::string cost = text(*question, "tx_name") + " " + text(*question, "tx_道具消耗") + " "
            + text(*question, "tx_金币需要") + " ";
        // The answer has to be ready before the yes, which sends the request.
        play("server answer 119 {\"结果\":true} \n tap btn_确定 \n step 3");
        const std::string sent = asked("119 ");
        // Cuts out the first object of the request; it is flat, so the first closing brace ends
        // it.
        return cost + sent.substr(sent.find('{'), sent.find('}') - sent.find('{') + 1);
    }

    bool isClosed = false;
};

} // namespace

TEST_F(Hospital, TreatsEachKindOfTraitInItsWay)
{
    enter();
    // Traits are shown with the highest id first: 105, 21, 3.
    EXPECT_EQ(text(slot("正面1"), "tx_name") + text(slot("正面2"), "tx_name") + text(slot("正面3"), "tx_name"),
        "一零五二一三");
    EXPECT_FALSE(slot("正面4").visible() || slot("正面1").isOn());
    EXPECT_TRUE(slot("正面2").isOn());
    EXPECT_EQ(text(slot("正面1"), "tx_操作") + text(slot("正面2"), "tx_操作") + text(slot("负面1"), "tx_操作"),
        "锁定解锁治疗");
    EXPECT_EQ(treat("正面1"), R"(一零五 1 500 {"佣兵id":7,"特质id":105,"操作":"锁定"})");
    // Unlocking costs nothing, so its question has no fields for a price.
    EXPECT_EQ(treat("正面2"), R"(二一 ? ? {"佣兵id":7,"特质id":21,"操作":"解锁"})");
    EXPECT_EQ(treat("负面1"), R"(懒 4 900 {"佣兵id":7,"特质id":1023,"操作":"治疗"})");

    play("tap 正面1/btn_锁 \n step 3 \n tap btn_取消 \n step 12");
    EXPECT_EQ(asked("119 "), "");
    // A refusal has to reach the player in the server's own words, and after it the view must
    // still close properly.
    play(R"(tap 正面1/btn_锁
        step 3
        server answer 119 {"结果":false,"失败原因":"锁定券不足！"}
        tap btn_确定
        step 3)");
    EXPECT_EQ(said(), "锁定券不足！");
    answer(true);
    play("tap btn_exit \n step 3");
    EXPECT_TRUE(isClosed);
}

TEST_F(Hospital, TakesNoPriceThatThePlayerHasNotSeen)
{
    enter();
    play("tap 正面1/btn_锁 \n step 3");
    // The price rises from 500 to 5000 while the question is open. The yes was meant for 500, so
    // it sends nothing, closes the question and leaves the view ready for another try.
    const Value table = parseJson(R"({"105":{"名称":"一零五"},"医院":{"锁定券":1,"锁定金币":5000}})");
    tables::replace("SData_Trait", table);
    play("tap btn_确定 \n step 3");
    EXPECT_EQ(asked("119 "), "");
    EXPECT_FALSE(topmost<Hospital_WinCure>() || topmost<ViewClass_Hospital>()->busy());
    device.step(80); // The notice goes.
    EXPECT_EQ(treat("正面1"), R"(一零五 1 5000 {"佣兵id":7,"特质id":105,"操作":"锁定"})");
}

TEST_F(Hospital, LeavesNothingBehind)
{
    // Entering is part of the measured steps, so that whatever the view creates is counted. The
    // steps open and close the explanation and a question, and sort the list before they leave.
    expectNothingLeft([&] {
        enter();
        play("tap 正面1/btn_介绍 \n step 5 \n tap 300 300 \n step 5 \n tap 负面1/btn_锁 \n step 3 \n tap btn_取消 \n "
             "step 3"
             "\n tap btn_品质 \n step 3 \n tap btn_exit");
    });
}
