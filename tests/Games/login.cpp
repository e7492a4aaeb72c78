#include "Games/Login/LoginV_userAgreement.h"
#include "Games/title.h"
#include "net/CMD/commands.h"
#include "object/json.h"
#include "object/map.h"
#include "shell/Config.h"
#include "shell/LSOManager.h"
#include "shell/Storage.h"
#include "warnings.h"

#include <filesystem>
#include <fstream>

TEST_F(Title, LetsPlayersInAndKnowsThemTheNextTime)
{
    expectWarning("LSOManager.saveSo");
    expectWarning("LSOManager.setItem_Encrypted");
    open();
    EXPECT_EQ(typed("txi_账号"), "");
    play("tap btn_登录\nstep 3"); // Nothing happens without an account.
    EXPECT_EQ(said() + asked("100 "), "");

    type("小明", "falsch");
    play("tap btn_登录\nstep 3");
    EXPECT_EQ(said(), "账号或密码错误！");
    answer(true);
    EXPECT_EQ(typed("txi_账号") + typed("txi_密码"), "小明falsch");

    type("小明", "geheim");
    play("device full\ntap btn_登录\nwait event 大厅_进入"); // The player is only forgotten when the disk is full.
    play("device free");
    Config::onRestart();
    ASSERT_TRUE(waitFor(isReady));

    type("小明", "geheim");
    play("tap btn_登录\nwait event 大厅_进入");
    EXPECT_FALSE(topmost<ViewClass_Login>());
    EXPECT_EQ(writeJson(LSOManager::get("账号密码")), R"({"账号":"小明"})");
    for (const auto& file : std::filesystem::recursive_directory_iterator(device.files().storage())) {
        if (!file.is_regular_file())
            continue;
        std::ifstream content(file.path(), std::ios::binary);
        const std::string bytes{ std::istreambuf_iterator<char>(content), {} };
        EXPECT_EQ(bytes.find("geheim"), bytes.npos) << file.path();
    }

    Config::onRestart();
    ASSERT_TRUE(waitFor(isReady));
    EXPECT_EQ(typed("txi_账号") + typed("txi_密码"), "小明geheim");
    LSOManager::setItem_Encrypted("账号密码", nullptr);
    Config::onRestart();
    ASSERT_TRUE(waitFor(isReady));
    EXPECT_EQ(typed("txi_账号") + typed("txi_密码"), "小明");
}

TEST_F(Title, LeavesNothingBehindWhenItsWindowsCloseAgain)
{
    open();
    expectNothingLeft([&] {
        play(R"(tap btn_注册
            step 10
            tap btn_exit
            step 3
            tap btn_日志
            wait node btn_确定
            step 3
            tap btn_确定
            step 3)");
        ASSERT_TRUE(isReady());
    });
}

TEST_F(Title, EndsEveryFailureWithADialogAndAWayOn)
{
    open();
    for (const auto& [order, button, message] : {
             std::tuple{ "silent 100", "btn_登录", "联网失败！请检查网络！" },
             { "silent 100", "btn_游客登录", "联网失败！请检查网络！" },
             { R"(answer 100 {"结果": false, "失败原因": "服务器维护中"})", "btn_登录", "服务器维护中" },
             { R"(answer 100 {"结果": false, "失败原因": "服务器维护中"})", "btn_游客登录", "服务器维护中" },
             { R"(answer 100 {"结果": false})", "btn_登录", "失败！" },
         }) {
        SCOPED_TRACE(std::string(order) + " " + button);
        type("小明", "geheim");
        play("server " + std::string(order) + "\ntap " + button + "\nstep 250");
        EXPECT_EQ(said(), message);
        play("server talk");
        answer(true);
        EXPECT_EQ(said(), "");
        EXPECT_TRUE(isReady());
    }
    play("tap btn_登录\nwait event 大厅_进入");
}

TEST_F(Title, KeepsWhatIsTypedWhenTheIdleConnectionIsLost)
{
    open();
    type("小明", "geheim");
    play("server hang up\nstep 30");
    EXPECT_EQ(said() + typed("txi_账号") + typed("txi_密码"), "小明geheim");
    play("tap btn_登录\nwait event 大厅_进入");
}

TEST_F(Title, TriesTheNetworkAgainForGuests)
{
    expectWarning("Socket未连接！");
    play("server away\nstart");
    ASSERT_TRUE(waitFor(isReady));
    play("tap btn_游客登录");
    ASSERT_TRUE(waitFor([] { return AlertWindow::Instance != nullptr; }));
    EXPECT_EQ(said(), "网络未连接");
    answer(true);
    EXPECT_TRUE(isReady());
    play("server back\ntap btn_游客登录\nwait event 大厅_进入");
    EXPECT_EQ(LSOManager::get("账号密码")["账号"].text().substring(0, 2), "游客");
}

TEST_F(Title, GivesAGuestHisAccountAgain)
{
    const auto comeBack = [&] {
        Config::onRestart();
        ASSERT_TRUE(waitFor(isReady));
        play("tap btn_游客登录 \n step 3");
    };
    open();
    play("tap btn_游客登录 \n wait event 大厅_进入");
    const Text guest = LSOManager::get("账号密码")["账号"].text();
    comeBack();
    ASSERT_NE(said().find("【" + guest.string() + "】"), std::string::npos) << said();
    answer(true);
    play("wait event 大厅_进入");
    EXPECT_EQ(LSOManager::get("账号密码")["账号"], guest);

    Config::onRestart(); // Somebody else plays on the same device.
    ASSERT_TRUE(waitFor(isReady));
    type("小明", "geheim");
    play("tap btn_登录 \n wait event 大厅_进入");
    comeBack();
    answer(true);
    play("wait event 大厅_进入");
    EXPECT_EQ(LSOManager::get("账号密码")["账号"], guest);

    comeBack();
    answer(false);
    play("wait event 大厅_进入");
    EXPECT_NE(LSOManager::get("账号密码")["账号"], guest) << "he wanted to begin anew";
}

TEST_F(Title, AsksBeforeANewGuestReplacesOneWhoCantBeRead)
{
    expectWarning("Can't read");
    server.accounts.create("游客1", "geheim");
    Storage::write("LSOM.data", record({ { "游客账号", record({ { "账号", "游客1" } }) } }));
    device.secret("游客账号", "geheim");
    play("device unreadable LSOM.data"); // It is read only once.
    open();
    type("小明", "geheim"); // Somebody else logs in meanwhile.
    play("tap btn_登录 \n wait event 大厅_进入");
    Config::onRestart();
    ASSERT_TRUE(waitFor(isReady));
    for (const char* file : { "LSOM.data", "secrets/key" }) {
        play("device unreadable " + std::string(file) + " \n tap btn_游客登录 \n step 3");
        EXPECT_TRUE(said().starts_with("现在读不出")) << file << said();
        answer(true);
        EXPECT_TRUE(said().starts_with("现在读不出")) << file << said();
        play("device readable");
        answer(true);
        EXPECT_NE(said().find("【游客1】"), std::string::npos) << file << said();
        answer(true);
        play("wait event 大厅_进入");
        EXPECT_EQ(LSOManager::get("账号密码")["账号"], "游客1");
        Config::onRestart();
        ASSERT_TRUE(waitFor(isReady));
    }
}

TEST_F(Title, AsksBeforeANewGuestReplacesOneWhoseNameIsDamaged)
{
    expectWarning("damaged and put aside");
    device.secret("账号密码", "geheim");
    device.files().write(device.files().storage() + "/LSOM.data", "no values");
    open();
    play("tap btn_游客登录 \n step 3");
    EXPECT_TRUE(said().starts_with("现在读不出")) << said();
    answer(false);
    play("wait event 大厅_进入");
}

TEST_F(Title, LetsAPlayerTryAgainWhoseLoginWasCutOff)
{
    open();
    type("小明", "geheim");
    server.tell("hang up 3"); // The answer breaks off in its middle.
    play("tap btn_登录\nstep 60");
    EXPECT_NE(said(), "");
    EXPECT_TRUE(topmost<ViewClass_Login>());
    answer(true);
    play("tap btn_登录\nwait event 大厅_进入");
    const Ref<CMD011> command = make<CMD011>();
    command->dic_SendValues = record({ { "操作", "获取版本号" } });
    Value reply;
    command->funAddListener([&](const Value& given) { reply = given; }, true);
    command->sendF(false);
    device.step(5);
    EXPECT_TRUE(reply.isObject()) << "the server answers him";
    command->destroyF();
}

TEST_F(Title, AsksForTheAgreement)
{
    open();
    tapOn(*findNode("_同意"));
    play("tap btn_游客登录\nstep 3");
    EXPECT_EQ(said(), "请先阅读并同意用户协议！");
    answer(true);
    const std::string guest = typed("txi_账号");
    EXPECT_EQ(guest.substr(0, 6), "游客");
    play("tap btn_游客登录 \n step 3");
    answer(true);
    EXPECT_EQ(typed("txi_账号"), guest) << "he needs no second one";
    play("tap btn_协议");
    ASSERT_EQ(device.openedAddresses.size(), 1u);
    EXPECT_TRUE(device.openedAddresses[0].ends_with("/privacy.html"));
    play("tap btn_同意\ntap btn_登录\nwait event 大厅_进入");
    EXPECT_TRUE(make<LoginV_userAgreement>(nullptr)->canLogin());
}

TEST_F(Title, StaysLockedForAClientThatIsTooOld)
{
    open();
    for (const auto& [address, opened] :
        { std::pair{ "https://play.test/game.apk", 1 }, { "file:///etc/passwd", 0 } }) {
        type("小明", "geheim");
        play("server answer 100 {\"结果\": false, \"更新客户端\": true, \"下载地址\": \"" + std::string(address)
            + "\"}\ntap btn_登录\nstep 3");
        EXPECT_EQ(said(), "需要更新游戏客户端才能继续游戏，是否前往下载？");
        answer(true);
        EXPECT_EQ(std::exchange(device.openedAddresses, {}).size(), std::size_t(opened)) << address;
        EXPECT_FALSE(isReady());
        Config::onRestart();
        ASSERT_TRUE(waitFor(isReady));
    }
}

// The platform object of a phone, as far as the title asks it.
static Value phone(const Value& info)
{
    const Function call = [info](const Value& name, const Value& operation) {
        return name == "MyFun" && operation == "获得手机信息" ? info : Value();
    };
    return record({ { "MANE", record({ { "EC", record({ { "call", call } }) } }) },
        { "_登陆", Function([](const Value& done) { done.function()(); }) } });
}

TEST_F(Title, TellsTheServerWhatDeviceItIs)
{
    expectWarning("解析设备信息json失败");
    expectWarning("读取缓存设备信息报错");
    expectWarning("Can't read");
    for (const auto& [answer, sent] : {
             std::pair{ R"({"型号": "P7"})", R"("设备信息":{"型号":"P7"})" },
             { "dict&int&1&utf&型号&utf&P7", R"("设备信息":"dict&int&1&utf&型号&utf&P7")" },
             { "{damaged", "" },
             { "none", "" },
         }) {
        SCOPED_TRACE(answer);
        Config::DeviceInfos = nullptr;
        Config::PF = phone(answer);
        if (topmost<ViewClass_Login>())
            Config::onRestart();
        else
            play("start");
        ASSERT_TRUE(waitFor(isReady));
        const std::string request = asked("获取版本号");
        EXPECT_NE(request.find(*sent ? sent : "获取版本号"), request.npos) << request;
        EXPECT_EQ(request.find("设备信息") != request.npos, *sent != 0);
    }
    EXPECT_NE(log.find("解析设备信息json失败："), log.npos);

    Config::MainDevice = "IOS";
    Config::DeviceInfos = nullptr;
    Config::onRestart();
    ASSERT_TRUE(waitFor(isReady));
    const Text number = Config::DeviceInfos["设备号"].text();
    EXPECT_EQ(number.length(), 23);
    EXPECT_TRUE(number.startsWith("IOS:"));
    for (const bool isUnreadable : { true, false }) {
        Config::DeviceInfos = nullptr;
        if (isUnreadable)
            play("device unreadable secrets/key");
        Config::onRestart();
        ASSERT_TRUE(waitFor(isReady));
        play("device readable");
        EXPECT_EQ(Config::DeviceInfos["设备号"].text(), isUnreadable ? Text() : number);
    }
}
