/*
 * Checks the countdown to full stamina by itself, then a bar that follows the player's numbers and
 * opens windows from its buttons. The bar says through its callback when the mall makes it busy
 * and when it is free again.
 */
#include "Games/Models/views/UserInfoModel.h"
#include "Games/Shops/ViewClass_MoneyShop.h"
#include "Games/things.h"

class CurrencyBar : public Things { };

TEST_F(CurrencyBar, TellsWhenTheStaminaIsFull)
{
    // A point takes 6 minutes, and the seconds belong to the next one: from 90 there are nine more
    // after it, 54:00 + 2:05 = 56:05. With full stamina or no seconds left it is 0:00, however
    // much is lacking.
    const std::tuple<int, int, const char*> cases[] = { { 90, 125, "56:05" }, { 50, 125, "4:56:05" },
        { 99, 5, "00:05" }, { 99, 0, "0:00" }, { 100, 125, "0:00" }, { 89, 0, "0:00" } };
    for (const auto& [stamina, seconds, text] : cases)
        EXPECT_EQ(_win_timeMention::timeLeft(stamina, seconds, 6), text) << stamina;
}

TEST_F(CurrencyBar, FollowsThePlayerAndOpensOneMall)
{
    std::string heard;
    const Ref<UserInfoModel> bar
        = make<UserInfoModel>(page->getSprite("_账号信息"), [&](bool isBusy) { heard += isBusy ? "busy " : "free "; });
    change(R"({"gold":1234,"钻石":5,"体力":90})");
    const Ref<Container> numbers = dynamic_cast<Container*>(bar->getChildAt(0).get());
    EXPECT_EQ(shown(numbers, "num_金币") + shown(numbers, "num_钻石") + shown(numbers, "num_体力"), "1234590");
    play("tap btn_体力 \n step 2");
    EXPECT_TRUE(topmost<_win_timeMention>());
    // The second tap on the same button closes the window that the first one opened.
    play("tap btn_体力 \n step 2 \n tap btn_金币");
    EXPECT_FALSE(topmost<_win_timeMention>());
    ASSERT_TRUE(ViewClass_MoneyShop::instance);
    const Ref<ViewClass_MoneyShop> mall = ViewClass_MoneyShop::instance;
    play("wait node slide_商品 \n step 3");
    EXPECT_EQ(ViewClass_MoneyShop::instance, mall);
    // A second mall would have told "busy" again.
    EXPECT_EQ(heard, "busy ");
    mall->destroyF();
    EXPECT_EQ(heard, "busy free ");
}
