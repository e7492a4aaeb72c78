/*
 * Tests the workshop that turns gems into better ones, together with the bag shown beside it. The
 * fixture gives the player seven gems of one kind and opens the workshop. tapGem() selects in the
 * bag, and screen() shows what the workshop made of it in nowGem and maxNum. Both sides have to
 * agree on the selection after making gems, after sorting the bag and after a second tap.
 */
#include "Games/Models/views/things/PackageModel.h"
#include "Games/Town/Town_CreatGemsView.h"
#include "Games/in_town.h"
#include "StaticDatas/SData_CreatGem.h"
#include "object/serial.h"
#include "ui/MyView/BTN_Gpu.h"
#include "ui/Tools/AlertSmall.h"

class GemWorkshop : public InTown {
protected:
    static constexpr int red = 501, better = 502;

    GemWorkshop()
    {
        enter("1301");
        give(red, 7);
        tapBuilding("btn_宝石合成");
        waitFor([] { return topmost<PackageModel>(); });
    }
    static Town_CreatGemsView& screen() { return *topmost<Town_CreatGemsView>(); }
    // Goes through the cells until there are no more, skips empty ones and selects the first gem
    // of this kind. Selecting it again takes the selection back.
    void tapGem(int kind)
    {
        PackageModel& bag = *topmost<PackageModel>();
        for (int index = 0; bag.cell(index); ++index)
            if (bag.cell(index)->obj && Value(bag.cell(index)->obj)["baseID"] == kind) {
                bag.FunSelect(index);
                return device.step(2);
            }
        throw Error("there is no such gem");
    }
    static int count(int kind) { return PlayerMain::getInstance()->getItemNumByBaseID(kind); }
};

TEST_F(GemWorkshop, MakesBetterGemsAndGoesOnWithTheSameKind)
{
    const int had = count(red);
    tapGem(red);
    ASSERT_TRUE(screen().nowGem);
    const int most = screen().maxNum;
    EXPECT_GT(most, 0);
    asked("");
    // The table is shared with other tests, so the price is changed in a deep copy.
    SData_CreatGem::getInstance()->Dic = deepCopy(SData_CreatGem::getInstance()->Dic);
    SData_CreatGem::getInstance()->Dic["宝石合成"][red].set("金币消耗", 7);
    play("tap btn_一个 \n step 12");
    AlertSmall::clearAllF();
    // The first tap sends no request and only shows the new price, so the joined text is just "7".
    // The second tap makes the gem.
    EXPECT_EQ(asked("112") + text("tx_gold"), "7") << "he has not seen this price before";
    play("tap btn_一个 \n step 3");
    ASSERT_TRUE(topmost<Town_CreatGemsEndView>()) << said();
    play("tap btn_ok \n step 3");
    EXPECT_FALSE(topmost<Town_CreatGemsEndView>());
    EXPECT_LT(count(red), had);
    ASSERT_TRUE(screen().nowGem);
    EXPECT_EQ(screen().nowGem->baseID, red);
    // Uses up all that can be made. Afterwards the workshop must not go on to another kind by
    // itself.
    play("tap btn_全部 \n step 3 \n tap btn_ok \n step 3");
    EXPECT_TRUE(!screen().nowGem || screen().nowGem->baseID == red) << "another kind would be used up";
    EXPECT_EQ(screen().maxNum, 0);
    EXPECT_TRUE(topmost<BTN_Gpu>([](BTN_Gpu& one) { return one.name == "btn_一个"; })->pause()) << "and looks so";
    asked("");
    play("tap btn_一个 \n step 3");
    EXPECT_EQ(asked("112"), "");
}

TEST_F(GemWorkshop, FollowsTheChosenGemsThroughTheBag)
{
    play(R"(server change {"修改背包":{"18":{"类型":"道具","内容":{"id":9001,"baseid":501,"数量":12}}}})");
    device.step(2);
    PackageModel& bag = *topmost<PackageModel>();
    // Slots are numbered from 1 in the record and cells from 0 in the bag, so slot "18" is cell
    // 17.
    bag.FunSelect(17);
    EXPECT_EQ(screen().maxNum, 4);
    // Sorting joins the stacks, so the selection has to move on to the joined stack instead of
    // keeping the old one.
    play("tap btn_整理 \n step 3");
    ASSERT_TRUE(screen().nowGem);
    EXPECT_EQ(screen().nowGem->Num, count(red)) << "all lie together now";
    EXPECT_EQ(bag.getNowObj(), Ref<Object>(screen().nowGem));
}

TEST_F(GemWorkshop, ForgetsAGemThatIsTappedAgain)
{
    tapGem(red);
    tapGem(red);
    EXPECT_FALSE(screen().nowGem);
    play("tap btn_exit \n step 3");
    EXPECT_FALSE(topmost<Town_CreatGemsView>());
    EXPECT_TRUE(town().city->visible() && !town().busy());
}
