#include "Games/Town/Town_Opition_bindPhone.h"
#include "Games/Town/Town_Opition_bindUser.h"
#include "Games/Town/Town_opition.h"
#include "Games/in_town.h"
#include "shell/LSOManager.h"
#include "shell/SoundManagerMy.h"

class Options : public InTown {
protected:
    Options()
    {
        enter();
        play("tap btn_设置 \n step 2");
    }
    static bool shows(const char* btn)
    {
        const Ref<DisplayObject> button = findNode(btn);
        return button && button->visible();
    }
};

TEST_F(Options, KeepTheSoundSwitch)
{
    for (const int volume : { 0, 1, 0 }) {
        play("tap SBtn_开关 \n step 2");
        EXPECT_EQ(SoundManagerMy::soundVal, volume);
    }
    play("tap 400 240 \n step 2");
    EXPECT_TRUE(topmost<Town_opition>()) << "he missed a button";
    play("tap 20 320 \n step 2");
    EXPECT_FALSE(topmost<Town_opition>());
    EXPECT_FALSE(town().city->busy) << "the people stand still for ever";
    play("tap btn_设置 \n step 2 \n tap SBtn_开关 \n step 2");
    EXPECT_EQ(SoundManagerMy::soundVal, 1);
}

TEST_F(Options, GiveAGuestAnAccountOfHisOwn)
{
    EXPECT_TRUE(shows("btn_绑定账号"));
    EXPECT_FALSE(shows("btn_绑定手机"));
    play("tap btn_绑定账号 \n step 2");
    type("小花", "rot");
    input("txi_密码2").text("gelb");
    play("tap btn_绑定 \n step 2");
    EXPECT_EQ(said(), "两次输入的密码不一致！");
    answer(true);
    input("txi_密码2").text("rot");
    play("tap btn_绑定 \n step 3");
    EXPECT_FALSE(topmost<Town_Opition_bindUser>()) << said();
    EXPECT_EQ(LSOManager::get("账号密码")["账号"].text(), "小花");
    EXPECT_FALSE(shows("btn_绑定账号"));
    EXPECT_TRUE(shows("btn_绑定手机"));
    play("tap btn_绑定手机 \n step 2 \n tap btn_exit \n step 2");
    EXPECT_FALSE(topmost<Town_Opition_bindPhone>());
    play("tap btn_切换账号");
    ASSERT_TRUE(waitFor(isReady));
    EXPECT_EQ(typed("txi_账号"), "小花");
    play("step 100 \n tap btn_游客登录 \n step 3"); // The toast of the binding has gone.
    EXPECT_NE(said().find("【小花】"), std::string::npos) << said();
}
