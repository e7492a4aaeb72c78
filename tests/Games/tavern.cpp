/*
 * Plays the tavern: missing tickets and their purchase, the countdown to the free recruit, the
 * reveal of new heroes and the way out. The fixture supplies ticket prices and two heroes, have()
 * sets tickets and free time, and enter() opens the window and drops the requests made by that.
 * Calling have() first lets the window start with the wanted state. Later calls act like news from
 * the server while it is open.
 */
#include "Games/Tavern/Tavern_BuyWin.h"
#include "Games/Tavern/Tavern_Draw.h"
#include "Games/Tavern/Tavern_End.h"
#include "Games/Tavern/ViewClass_Tavern.h"
#include "Games/screens.h"
#include "StaticDatas/tables.h"
#include "server/calendar.h"

namespace {

class Tavern : public Screens {
protected:
    Tavern()
    {
        tables::replace(
            "SData_Shop", parseJson(R"({"基础招募券":{"货币":"金币","价格":50},"高级招募券":{"价格":100}})"));
        // The scripted answers name heroes by these ids, so they have to be in the record before a
        // result is revealed.
        change(
            R"({"佣兵":{"1":{"id":1,"baseid":811,"昵称":"甲","品质":1},"2":{"id":2,"baseid":821,"昵称":"乙","品质":5}}})");
    }

    void have(int tickets, const char* free = nullptr) // "-5" is five seconds ago.
    {
        const Value tavern = record({ { "总招募券", tickets }, { "总招募券2", 0 }, { "免费时间", record() } });
        // The offset is in seconds and the device clock in milliseconds, hence the factor 1000.
        // Without an offset the record of free times stays empty, which means no free recruit and
        // no countdown.
        if (free)
            tavern["免费时间"].set("基础", Calendar::text(device.now() + std::stod(free) * 1000));
        player->valueChanged(record({ { "酒馆", tavern } }));
    }
    void enter()
    {
        make<ViewClass_Tavern>([this] { isClosed = true; });
        ASSERT_TRUE(waitFor([] { return findNode("btn_招募一次") != nullptr; }));
        device.step(3);
        asked("");
    }
    // Needs an open tavern, since the result of the search is dereferenced unchecked.
    static Tavern_Draw& pool()
    {
        return *topmost<Tavern_Draw>([](Tavern_Draw& one) { return one.type == "基础"; });
    }
    // Looks at the parent too, because a button can be hidden together with the group it lies in.
    static bool isOffered(const char* button)
    {
        const Ref<DisplayObject> found = findNode(button);
        return topmost<Tavern_End>() && found && found->visible() && found->parent()->visible();
    }
    // How the tavern answers: by a request, or by offering tickets.
    std::string recruit(const char* button)
    {
        // The server keeps silent so that a request that is sent leads to no result window. The
        // last command lets it talk again, or later requests would stay unanswered.
        play(std::string("server silent 102 \n tap 基础招募/") + button + " \n step 2");
        const auto* offer = topmost<Tavern_BuyWin>();
        std::string answer = offer ? "buy " + std::to_string(offer->num) : asked("102 ").substr(0, 60);
        if (offer)
            play("tap btn_取消 \n step 3");
        play("server talk");
        return answer;
    }

    bool isClosed = false;
};

} // namespace

TEST_F(Tavern, OffersTheTicketsThatAreMissing)
{
    // Ten recruits with 3 tickets lack 7. A free recruit that is already due counts as one ticket,
    // so only 6 are missing, while one that is due in 90 seconds does not help yet.
    for (const auto& [tickets, free, button, answer] :
        std::initializer_list<std::tuple<int, const char*, const char*, const char*>>{
            { 0, nullptr, "btn_招募一次", "buy 1" }, { 3, nullptr, "btn_招募十次", "buy 7" },
            { 3, "-5", "btn_招募十次", "buy 6" }, { 3, "90", "btn_招募十次", "buy 7" } }) {
        have(tickets, free);
        enter();
        EXPECT_EQ(recruit(button), answer) << tickets << (free ? free : "");
        // recruit() does not read the requests when tickets are offered, so one sent beside the
        // offer would show up here.
        EXPECT_EQ(asked("102 "), "");
        play("tap btn_exit \n step 3");
        // Reads the flag and resets it, so that each round has to close the window anew.
        EXPECT_TRUE(std::exchange(isClosed, false));
    }
    have(0);
    enter();
    play("tap 基础招募/btn_招募一次 \n step 3");
    EXPECT_TRUE(findNode("_金币")->visible());
    EXPECT_FALSE(findNode("_钻石")->visible());
    // The answer gives no reason for the failure, so the general message is expected.
    play("server answer 102 {\"结果\":false} \n tap btn_确定 \n step 3");
    EXPECT_EQ(said(), "失败！");
    answer(true);
    EXPECT_TRUE(topmost<Tavern_BuyWin>()) << "he can try again";
    // The bought ticket is in the record before the purchase is answered, because the recruit
    // follows at once without another tap.
    have(1);
    play("server answer 102 {\"结果\":true} \n tap btn_确定 \n step 3");
    EXPECT_NE(asked("单抽").find(R"({"操作":"单抽","类型":"基础"})"), std::string::npos);
}

TEST_F(Tavern, TellsWhenTheNextRecruitIsFree)
{
    const auto shown = []() -> std::string {
        return find<DisplayObject>(pool(), "免费角标")->visible() ? "free"
            : find<DisplayObject>(pool(), "免费倒计时")->visible()
            ? find<TextField>(pool(), "tx_倒计时")->text().string()
            : "";
    };
    // 3726 seconds are 1 hour, 2 minutes and 6 seconds, written without leading zeros. The seconds
    // are not compared, since time goes on while the window opens.
    have(0, "3726");
    enter();
    EXPECT_EQ(shown().substr(0, 4), "1:2:");
    have(0, "40");
    // Called directly instead of stepping the device, so that no time passes and exactly 40
    // seconds are left.
    pool().updateMT();
    EXPECT_EQ(shown(), "0:40");
    // This many seconds do not fit into a signed 32-bit number, and an overflow could make the
    // time look past.
    have(0, "3000000000");
    pool().updateMT();
    EXPECT_NE(shown(), "free") << "in some hundred years";
    have(0, "40");
    // The clock jumps beyond the 40 seconds. Without a call of updateMT(), the pool has to notice
    // it by itself during the steps.
    play("device clock 100 \n step 40");
    EXPECT_EQ(shown(), "free");
    have(7); // The mall sold them.
    device.step(40);
    EXPECT_EQ(find<TextField>(pool(), "tx_招募券数量")->text(), "7");
    have(0);
    pool().updateMT();
    EXPECT_EQ(shown(), "") << "it was used up";
    EXPECT_FALSE(pool().isFree());
}

TEST_F(Tavern, RevealsTheNewHeroes)
{
    have(30);
    enter();
    play(R"(server answer 102 {"结果":true,"佣兵":[1,2,1]}
        tap 基础招募/btn_招募十次)");
    ASSERT_TRUE(waitFor([] { return topmost<Tavern_End>() != nullptr; }));
    device.step(100);
    EXPECT_FALSE(isOffered("btn_确定"));
    // The click is sent past the hidden button. It must not end the reveal, or the window would be
    // gone and the wait below would fail.
    topmost<Tavern_End>()->onClick("btn_确定");
    ASSERT_TRUE(waitFor([] { return isOffered("btn_确定"); }));
    EXPECT_EQ(find<Container>(*topmost<Tavern_End>(), "card4")->numChildren(), 1) << "there is no fourth hero";
    play(R"(server answer 102 {"结果":true,"佣兵":[2]}
        tap btn_招募一次
        step 10)");
    EXPECT_NE(asked("单抽").find(R"("类型":"基础")"), std::string::npos);
    ASSERT_TRUE(waitFor([] { return isOffered("btn_确定"); }));
    device.step(12);
    // The second tap comes when the result window is closing, above the recruit buttons of the
    // tavern.
    tapOn(*findNode("btn_确定"), 2);
    EXPECT_FALSE(topmost<Tavern_End>());
    EXPECT_EQ(asked("102 "), "") << "a double tap recruits nobody else";
    play("tap btn_exit \n step 3");
    EXPECT_TRUE(isClosed);
}

TEST_F(Tavern, CanOnlyBeLeftOnceTheHeroesAreThere)
{
    load({ "SWF_Tavern", "SWF_IconHead2" });
    // No count of further recruits can be -1, so this value means that the callback has not been
    // called. Leaving by the confirm button answers 0.
    int answered = -1;
    const Ref<SwfSprite> clip = MySourceManager::getInstance()->getMcFromSwf("SWF_Tavern", "mc_招募结果1");
    LayerGpuManager::instance->LayerTop->addChild(clip);
    make<Tavern_End>(clip, list({ 1 }), [&](int more) { answered = more; })->onHideMore();
    ASSERT_TRUE(waitFor([] { return isOffered("btn_确定"); }));
    EXPECT_FALSE(isOffered("btn_招募一次") || isOffered("btn_招募十次"));
    topmost<Tavern_End>()->onClick("btn_确定");
    EXPECT_EQ(answered, 0);
    EXPECT_FALSE(clip->parent());

    have(30);
    // The whole visit, from entering to the exit, happens inside the check, so all that it creates
    // has to be gone at the end.
    expectNothingLeft([&] {
        enter();
        play(R"(server answer 102 {"结果":true,"佣兵":[1]}
            tap 基础招募/btn_招募一次
            step 100
            tap btn_确定
            step 3
            tap btn_exit)");
    });
}
