#include "Games/Login/Title_RegistView.h"
#include "Games/SensitiveWords.h"
#include "Games/title.h"
#include "assets/VertionVo.h"
#include "net/MgsSocket.h"

namespace {

struct Registration : Title {
    void openWindow()
    {
        open();
        play("tap btn_注册\nstep 10");
    }
    void fill(const Text& account, const Text& password, const Text& repeated)
    {
        type(account, password);
        input("txi_密码2").text(repeated);
        play("tap btn_注册\nstep 3");
    }
};

} // namespace

TEST_F(Registration, ChecksTheAccount)
{
    openWindow();
    const char* const empty = "请输入账号和密码！";
    const char* const illegal = "账号中含有非法的字符！";
    const char* const tooLong = "账号长度超过限制！";
    const char* const passes = "账号已存在！"; // The server's answer to all that it gets here.
    play("server answer 100 {}");
    for (const auto& [account, password, repeated, message] : {
             std::tuple{ "", "a", "a", empty },
             { "a", "", "", empty },
             { "a", "a", "", empty },
             { "a", "a", "b", "两次输入的密码不一致！" },
             { "a\nb", "a", "a", illegal },
             { "a\tb", "a", "a", illegal },
             { "管理员", "a", "a", illegal },
             { "abcdefghijkl", "a", "a", passes },
             { "abcdefghijklm", "a", "a", tooLong },
             { "一二三四五六", "a", "a", passes },
             { "一二三四五六七", "a", "a", tooLong },
             { "abcdefghijk一", "a", "a", passes },
         }) {
        SCOPED_TRACE(account);
        play(std::string("server answer 100 {\"结果\": false, \"失败原因\": \"") + passes + "\"}");
        fill(account, password, repeated);
        EXPECT_EQ(said(), message);
        answer(true);
        EXPECT_TRUE(topmost<Title_RegistView>());
    }
    play("tap btn_exit\nstep 3");
    EXPECT_FALSE(topmost<Title_RegistView>());
    EXPECT_TRUE(isReady());
}

TEST_F(Registration, MakesAnAccountAndEntersWithIt)
{
    openWindow();
    fill("小明", "geheim", "geheim");
    EXPECT_EQ(said(), "账号已存在！");
    answer(true);
    asked("");

    // A lost connection comes back by itself, and asks once.
    MgsSocket::getInstance()->needCloseEvent = false;
    MgsSocket::getInstance()->closeSocket();
    fill("小红", "rot", "rot");
    play("wait event 大厅_进入");
    const std::string requests = asked("\"小红\"");
    EXPECT_EQ(std::ranges::count(requests, '\n'), 2) << requests; // The registration and the login.
    EXPECT_EQ(requests.find("手机"), requests.npos);
    EXPECT_TRUE(server.accounts.logIn("小红", "rot"));
}

TEST_F(Registration, WaitsForNobodyForEver)
{
    openWindow();
    play("server silent 100");
    fill("小红", "rot", "rot");
    EXPECT_EQ(said(), "busy");
    device.step(250);
    EXPECT_EQ(said(), "联网失败！请检查网络！");
    answer(true);

    MgsSocket::getInstance()->needCloseEvent = false;
    play("server talk\nserver away\nstep 3");
    fill("小红", "rot", "rot");
    ASSERT_TRUE(waitFor([] { return !LoadingSmall::One; }));
    device.step(10);
    EXPECT_EQ(dynamic_cast<TextField&>(*findNode("t1")).text(), "连接服务器失败！"); // A notice that goes by itself.
    play("server back\nstep 60");
    fill("小红", "rot", "rot");
    play("wait event 大厅_进入");
}

TEST_F(Registration, ProvesThePhoneNumber)
{
    openWindow();
    const auto press = [&](const std::string& name) { play("tap _phone/" + name + "\nstep 3"); };
    const auto isSeen = [](const char* name) { return findNode(std::string("_phone/") + name)->visible(); };
    press("btn_获取"); // Nothing happens without a number.
    EXPECT_EQ(said(), "");
    input("txi_手机").text("1380013800");
    press("btn_获取");
    EXPECT_EQ(said(), "请输入正确的手机号码！");
    answer(true);

    input("txi_手机").text("13800138000");
    press("btn_获取");
    EXPECT_EQ(said(), "即将向您输入的手机号发送验证短信，是否继续？");
    answer(false);
    EXPECT_EQ(asked("获取验证码"), "");
    press("btn_获取");
    play(R"(server answer 131 {"结果": false, "失败原因": "短信太多"})");
    answer(true);
    EXPECT_EQ(said(), "短信太多");
    answer(true);
    press("btn_获取");
    answer(true);
    EXPECT_EQ(said(), "验证码短信已发送，30分钟内有效！");
    answer(true);
    EXPECT_FALSE(isSeen("btn_获取"));

    input("txi_验证码").text("0000");
    press("btn_确定");
    EXPECT_EQ(said(), "验证码错误！");
    answer(true);
    input("txi_验证码").text("8000");
    press("btn_确定");
    device.step(3);
    EXPECT_EQ(topmost<Title_RegistView>()->phoneMo->myPhoneNum, "13800138000");
    EXPECT_TRUE(isSeen("_通过"));
    EXPECT_FALSE(isSeen("btn_确定"));
    device.step(60);
    asked("");
    fill("小红", "rot", "rot");
    EXPECT_NE(asked("注册").find(R"("手机":"13800138000")"), std::string::npos);
}

TEST_F(Registration, LetsAskForANewCodeAfterAMinute)
{
    openWindow();
    input("txi_手机").text("13800138000");
    play(R"(server answer 131 {"结果": true, "类型": 3}
        tap btn_获取)");
    answer(true);
    EXPECT_EQ(said(), "请使用上一次发送的验证码！");
    answer(true);
    device.step(31 * 59);
    EXPECT_FALSE(findNode("btn_获取")->visible());
    device.step(31 * 2);
    EXPECT_TRUE(findNode("btn_获取")->visible());
    play("tap btn_获取\nstep 3");
    EXPECT_EQ(said(), "即将向您输入的手机号发送验证短信，是否继续？");
}

TEST_F(Played, SensitiveWordsGiveWayToStars)
{
    EXPECT_EQ(SensitiveWords::onReplaceWord("官方"), "官方"); // Nothing is loaded yet.
    const Ref<VertionVo> store = VertionVo::getInstance();
    for (const auto& [list, text, passed] : {
             std::tuple{ "", "坏人", "坏人" }, { "坏人、大坏", "坏人和坏人", "**和**" },
             { "\xEF\xBB\xBF坏人、、", "大坏人", "大**" },
             { "坏、**人", "坏人", "**" }, // Later words are sought in what earlier ones left.
         }) {
        store->changeTXTSource("sensitive", list);
        store->changeVertion("sensitive", 6);
        SensitiveWords::Arr_Words = nullptr;
        bool isDone = false;
        SensitiveWords::initF([&] { isDone = true; });
        EXPECT_TRUE(isDone);
        EXPECT_EQ(SensitiveWords::onReplaceWord(text), passed) << list;
    }
    store->changeTXTSource("sensitive", "别的");
    SensitiveWords::initF();
    EXPECT_EQ(SensitiveWords::onReplaceWord("别的"), "别的");
}
