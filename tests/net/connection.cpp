// The way to the server and back to it, with a game server in this process and the dialogs that players see.

#include "StaticDatas/tables.h"
#include "display/text/text_field.h"
#include "net/MySocket.h"
#include "net/game_client.h"
#include "ui/MyView/LoadingSmall.h"
#include "ui/classic/LayerManager.h"
#include "warnings.h"
#include "wire/tagged_values.h"

namespace {

class ConnectionModel : public GameClient {
protected:
    ConnectionModel()
    {
        Config::FunRestart = [this] { heard += "restart "; };
    }

    void ask() // A request whose answer some screen awaits.
    {
        const Ref<CMD120> request = make<CMD120>();
        request->writeValue_Dic("模块", "主线");
        request->writeValue_Dic("进度", ++progress);
        request->funAddListener(
            [this](const Value& reply) { heard += reply["结果"] == true ? "answer " : "refusal "; }, true);
        request->sendF();
    }
    // What the player sees: "busy", the text of a dialog, or nothing; and "still" while the game stands.
    std::string seen()
    {
        device.step(10);
        std::string all = LoadingSmall::One ? "busy " : "";
        const Ref<Sprite> layer = LayerManager::getInstence()->topLayer;
        for (int index = 0; index < layer->numChildren(); ++index)
            if (auto* window = dynamic_cast<Container*>(layer->getChildAt(index).get());
                window && window->numChildren() > 0)
                if (auto* content = dynamic_cast<SwfSprite*>(window->getChildAt(0).get());
                    content && content->getTextField("t1"))
                    all += content->getTextField("t1")->text().string() + " ";
        return all + (MainManager::getInstence()->pause ? "still" : "");
    }
    static void pressOK() { AlertWindow::Instance->clickF(0); }

    static constexpr const char* lost = "联网失败！请检查网络！ ";

    int progress = 1;
};

} // namespace

TEST_F(ConnectionModel, FindsTheServerAndLogsIn)
{
    Config::DeviceInfos = record({ { "os", "x" } });
    EXPECT_EQ(login("falsch")["失败原因"], "账号或密码错误！");
    EXPECT_EQ(player->ID, -1);
    EXPECT_EQ(login()["结果"], true);
    EXPECT_GT(player->ID, 0) << "the values come before the reply";
    EXPECT_NE(serverLog.find(R"("平台":"AND","渠道":"本地","版本":"1.1","设备信息":{"os":"x","stage3d":"enhanced"}})"),
        std::string::npos)
        << serverLog;

    int answers = 0;
    for (int request = 0; request < 2; ++request)
        model->onStaticConnectF([&](bool isConnected) { answers += isConnected; });
    EXPECT_EQ(answers, 2);
}

TEST_F(ConnectionModel, AnswersALoginWithoutAServer)
{
    server.tell("silent");
    EXPECT_EQ(login("geheim", 30 * 31)["失败原因"], "联网失败");
    server.tell("away");
    EXPECT_EQ(login()["失败原因"], "联网失败");

    server.tell("back");
    server.tell("talk");
    server.tell("silent 100"); // The server can be reached, and never answers.
    EXPECT_TRUE(login("geheim", 30 * 7).isUndefined());
    device.step(30 * 2);
    EXPECT_EQ(answer["失败原因"], "联网失败！请检查网络！");
    EXPECT_EQ(socket->nowFlag, nullptr);
}

TEST_F(ConnectionModel, BringsThePlayerBackAndSendsAgainWhatWasNotAnswered)
{
    enter();
    server.tell("hang up 0");
    ask();
    EXPECT_EQ(seen(), "");
    EXPECT_EQ(takeHeard(), "answer ");
    EXPECT_NE(serverLog.find(R"("重连":true})"), std::string::npos);
    EXPECT_EQ(socket->needCloseEvent, true);

    server.tell("hang up"); // The player decides from now on.
    EXPECT_EQ(seen(), lost);
    pressOK();
    EXPECT_EQ(seen(), "");
    EXPECT_EQ(socket->nowFlag, "连接");
    ask();
    device.step(2);
    EXPECT_EQ(takeHeard(), "answer ");
}

TEST_F(ConnectionModel, MissesAHeroWhoseLeavingWasCutOff)
{
    enter();
    int id = 0;
    for (const Ref<RoleModel>& hero : player->roles())
        if (!hero->isMainRole)
            id = hero->NetID;
    const std::size_t count = player->roles().size();
    const Ref<CMD115> request = make<CMD115>();
    request->writeValue_Dic("操作", "解雇");
    request->writeValue_Dic("佣兵id", id);
    request->funAddListener(hear("reply"), true);
    server.tell("hang up 0");
    request->sendF();
    EXPECT_EQ(seen(), "");
    EXPECT_TRUE(takeHeard().starts_with(R"(reply:{"结果":true)"));
    EXPECT_EQ(player->roles().size(), count - 1);
}

TEST_F(ConnectionModel, KeepsOfferingAnotherTryWhileTheServerIsAway)
{
    enter();
    server.tell("silent 120");
    ask();
    device.step();
    server.tell("away");
    for (int attempt = 0; attempt < 3; ++attempt) {
        EXPECT_EQ(seen(), std::string(lost) + "still");
        if (attempt < 2)
            pressOK();
    }
    server.tell("back");
    server.tell("talk");
    pressOK();
    EXPECT_EQ(seen(), "");
    EXPECT_EQ(takeHeard(), "answer ");
}

TEST_F(ConnectionModel, OffersARestartWhereThereIsNoWayBack)
{
    const auto restarts = [this] {
        pressOK();
        device.step();
        return takeHeard() == "restart " && !AlertWindow::Instance;
    };
    login();
    socket->needCloseEvent = true; // An update, before the login, sets it so.
    player->ID = -1;
    server.tell("hang up");
    EXPECT_EQ(seen(), lost);
    EXPECT_TRUE(restarts());

    socket->needCloseEvent = false;
    enter();
    server.tell(R"(answer 100 {"结果":false,"失败原因":"账号在别处登录！"})");
    server.tell("hang up");
    EXPECT_EQ(seen(), "账号在别处登录！ still");
    EXPECT_TRUE(restarts());
}

// One account on two devices, of which the second has only what a login takes.
class TwoDevices : public ConnectionModel {
protected:
    TwoDevices()
    {
        second->Fun断开 = [this] { isSecondThere = false; };
    }
    ~TwoDevices() override { second->destroyF(); }

    void enterOnSecond()
    {
        second->onConnect("127.0.0.1", server.port());
        device.step(2);
        std::string payload;
        appendTagged(payload, record({ { "账号", "小明" }, { "密码", "geheim" } }));
        second->sendMessage(100, make<Bytes>(payload), false);
        device.step(2);
        isSecondThere = true;
    }
    void expectTheWayBack()
    {
        EXPECT_TRUE(seen().starts_with("账号已在别处登录，请重新登录！ "));
        pressOK();
        EXPECT_TRUE(seen().starts_with(lost));
        pressOK();
        device.step();
        EXPECT_EQ(takeHeard(), "restart ");
        EXPECT_TRUE(isSecondThere);
        EXPECT_EQ(login()["结果"], true);
        EXPECT_FALSE(isSecondThere) << "now it is the older one";
    }

    Ref<MySocket> second = make<MySocket>();
    bool isSecondThere = false;
};

TEST_F(TwoDevices, TellTheFirstOneWhyItHasToLogInAgain)
{
    enter();
    enterOnSecond();
    expectTheWayBack();
}

TEST_F(TwoDevices, LetTheFirstOneComeBackOnlyToHearThat)
{
    enter();
    server.tell("away"); // It sleeps.
    EXPECT_EQ(seen(), std::string(lost) + "still");
    server.tell("back");
    enterOnSecond();
    pressOK();
    EXPECT_EQ(seen(), "");
    EXPECT_TRUE(isSecondThere) << "nobody knows yet who is the older one";
    ask();
    expectTheWayBack();
}

TEST_F(TwoDevices, LetTheFirstOneHearThatAsSoonAsTheSecondPlaysOn)
{
    enter();
    server.tell("away");
    seen();
    server.tell("back");
    enterOnSecond();
    pressOK();
    EXPECT_EQ(seen(), "");
    std::string payload;
    appendTagged(payload, record({ { "模块", "主线" }, { "进度", 2 } }));
    CmdRand::getInstance()->setSeed(server.accounts.find("小明")->lastNumber); // As the second one knows it.
    second->sendMessage(120, make<Bytes>(payload));
    expectTheWayBack();
}

TEST_F(ConnectionModel, TriesAgainWhenTheServerIsSilentOrLeavesAfterALoss)
{
    expectWarning("超时关闭socket！");
    enter();
    server.tell("silent");
    ask();
    ask();
    device.step();
    server.tell("hang up");
    EXPECT_EQ(seen(), "busy still");
    device.step(30 * 8);
    EXPECT_EQ(seen(), std::string(lost) + "still");
    pressOK();
    device.step();
    server.tell("hang up");
    EXPECT_EQ(seen(), std::string(lost) + "still");
    EXPECT_EQ(takeHeard(), "") << "nobody is told of a failure: all waits for the next attempt";
    server.tell("talk");
    pressOK();
    EXPECT_EQ(seen(), "");
    EXPECT_EQ(takeHeard(), "answer answer ");
}

TEST_F(ConnectionModel, PassesPushesOn)
{
    enter();
    server.tell(R"(push 3 {"SData_Misc":{"5":{"名称":"药"}},"SData_Tips":["a"],"SData_MonthCard":{"1":2}})");
    server.tell("push 12");
    server.tell("push 101");
    server.tell("push 2");
    server.tell(R"(push 101 {"gold":7})");
    device.step();
    EXPECT_EQ(SData_Item::getInstance()->Dic[5]["名称"], "药");
    EXPECT_EQ(SData_Tips::getInstance()->Arr[0], "a");
    EXPECT_EQ(SData_Activity::getInstance()->Dic_monthCard[1], 2);
    EXPECT_EQ(player->金币, 7);

    std::string received;
    model->initF([&](const Value& message) { received += writeJson(message); });
    server.tell(R"(push 6 {"特质弹窗":true})");
    server.tell(R"(push 6 {"特质弹窗":false,"a":1})");
    device.step();
    EXPECT_TRUE(received.starts_with(R"({"type":"特质弹窗","value":{"特质弹窗":true}})")) << received;
    EXPECT_NE(received.find(R"({"type":"弹窗","value":{"特质弹窗":false,"a":1}})"), std::string::npos) << received;
}

TEST_F(ConnectionModel, ShowsAnAnnouncementUntilItIsPressedOrOld)
{
    enter();
    const Ref<Sprite> layer = LayerManager::getInstence()->topLayer;
    server.tell(R"(push 12 {"内容":"<b>今晚维护</b><br>请留意时间"})");
    device.step(30 * 8);
    ASSERT_EQ(layer->numChildren(), 1);
    device.step(30 * 3);
    EXPECT_EQ(layer->numChildren(), 0);

    server.tell(R"(push 12 {"内容":"a"})");
    server.tell(R"(push 12 {"内容":"b"})");
    device.step(30 * 3);
    ASSERT_EQ(layer->numChildren(), 1) << "one after the other";
    const Rectangle box = layer->getChildAt(0)->getBounds(nullptr);
    for (const int left : { 1, 0 }) {
        device.input(Touch{ 0, Touch::Phase::Began, box.x + box.width / 2, box.y + box.height / 2 });
        device.step(30 * 3);
        EXPECT_EQ(layer->numChildren(), left);
    }
}

TEST_F(ConnectionModel, TellsTheServerOfScreensAndChanges)
{
    enter();
    serverLog.clear();
    model->on发送当前界面("副本", true);
    player->on手动修改F("头像", 3, [this] { heard += std::to_string(player->头像) + " "; });
    player->on改变Dic_每日("签到", 2, [this] { heard += "day "; });
    device.step(2);
    EXPECT_EQ(serverLog, "121 {\"离开\":\"副本\"}\n101 {\"头像\":3}\n101 {\"Dic_每日\":{\"签到\":2}}\n");
    EXPECT_EQ(takeHeard(), "3 day ");
    player->on改变Dic_每日("签到", 1, [this] { heard += "at once "; });
    EXPECT_EQ(takeHeard(), "at once ");
}

TEST_F(ConnectionModel, PlaysWithoutAServer)
{
    player->destroyF();
    model = NetMessageModel::getInstance();
    model->isLocal = true;
    player = PlayerMain::getInstance();
    LSOManager::put("玩家信息", record({ { "uid", 5 }, { "gold", 10 } }));
    for (int start = 0; start < 2; ++start) {
        player->金币 = -1;
        EXPECT_EQ(login()["结果"], true);
        EXPECT_EQ(player->金币, 10) << "the stored values stay";
    }
    player->on改变Dic_每日("签到", 2);
    EXPECT_EQ(player->Dic_每日["签到"], 2);
    EXPECT_EQ(serverLog, "");
}
