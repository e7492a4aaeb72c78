#include "Games/Fuben/ViewClass_Fuben.h"
#include "Games/Models/views/GuideModel.h"
#include "Games/Town/Town_SelectFuben.h"
#include "Games/Town/Town_backToFuben.h"
#include "Games/in_town.h"
#include "shell/Config.h"

class Return : public InTown {
protected:
    Return()
    {
        expectWarning("SWF_FightView");
        enter("1102");
        tapBar("btn_战斗");
        EXPECT_TRUE(waitFor([] { return topmost<Town_SelectFuben>() && !topmost<Town_SelectFuben>()->busy(); }));
        play("tap btn_进入关卡 \n wait event Fuben_进入 20");
        EXPECT_TRUE(waitFor(isInside, 3000)) << said();
        // The client is killed, and started again.
        Config::onRestart();
        EXPECT_TRUE(waitFor(isReady));
        play("tap btn_登录");
        EXPECT_TRUE(waitFor([] { return topmost<Town_backToFuben>(); })) << said();
        device.step(5);
    }
    static bool isInside() { return ViewClass_Fuben::instance && ViewClass_Fuben::instance->UI; }
};

// The movie ends with the question or with the next step of the tutorial, not with both.
TEST_F(InTown, AsksAboutAnUnfinishedDungeonAfterTheOpeningMovie)
{
    open();
    play("tap btn_游客登录 \n wait node _skip 20 \n step 3");
    set("新手指引进度", record({ { "主线", 6 } }));
    set("副本状态", record({ { "关卡id", 1101 } }));
    play("tap _skip \n step 10 \n tap b1 \n step 30");
    EXPECT_TRUE(topmost<Town_backToFuben>());
    EXPECT_FALSE(GuideModel::instance);
}

TEST_F(InTown, AsksAboutTheOpeningMovieOnlyWhileItPlays)
{
    open();
    play("tap btn_游客登录 \n wait node _skip 20 \n step 60 \n tap _skip \n step 10");
    EXPECT_EQ(said(), "确定跳过开场动画吗？");
    EXPECT_TRUE(waitFor([] { return !findNode("_skip"); }, 6000));
    EXPECT_FALSE(AlertWindow::Instance);
    EXPECT_TRUE(waitFor([] { return GuideModel::instance != nullptr; })) << "the tutorial goes on";
}

TEST_F(Return, LeadsBackIntoTheDungeon)
{
    play("tap btn_确定");
    EXPECT_TRUE(waitFor(isInside, 3000)) << said();
}

TEST_F(Return, CanBeGivenUp)
{
    asked("");
    play("tap btn_取消 \n wait node btn_离开 20 \n step 70 \n tap btn_离开");
    EXPECT_NE(asked("死亡"), "");
    EXPECT_TRUE(waitFor([] { return !town().busy(); })) << said();
    EXPECT_TRUE(town().city->visible());
    tapBar("btn_战斗");
    EXPECT_TRUE(waitFor([] { return topmost<Town_SelectFuben>(); }));
}
