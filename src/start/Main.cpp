#include "start/Main.h"

#include "StaticDatas/SData_Strings.h"
#include "assets/MySourceManager.h"
#include "assets/VertionVo.h"
#include "device/device.h"
#include "display/stage.h"
#include "launcher/version.h"
#include "net/Introduction.h"
#include "net/MgsSocket.h"
#include "net/MyErrorSend.h"
#include "object/console.h"
#include "object/date.h"
#include "object/statics.h"
#include "script/parser/Script.h"
#include "shell/Config.h"
#include "shell/Config_FunAPP.h"
#include "shell/LSOManager.h"
#include "shell/MainManager.h"
#include "shell/SoundManagerMy.h"
#include "shell/Tool_Function.h"
#include "start/MainClass.h"
#include "ui/MyView/ImageNum.h"
#include "ui/MyView/LoadingView.h"
#include "ui/Tools/AlertSmall.h"
#include "ui/Tools/AlertWindow.h"

#include <set>

REFLECT(Main, Sprite, uncatchErrorF);

static std::set<std::string, std::less<>> reported;
static const Statics statics(Lifetime::Restart, reported);

void Main::construct()
{
    Swf::canShowColorFilter = false;
    AlertSmall::Class_AlertMc = "__MC_AlerForGet";
    AlertWindow::classOrg = "__MC_Alert";
    VertionVo::getInstance();
    LoadingView::ArrBack = list({ "__Loading_Big_Back11" });
    LoadingView::Need外部背景图 = true;
    Config::TypeFit = Config::Cover;
    Config::stageW = 1136;
    Config::stageH = 640;
    Config::VerMain = packagedVersion;
    Config::VerSecond = 1;
    Config::ClassFunction = make<Config_FunAPP>();
    Config::ClassLostContext = "__Loading_TextureRecover";
    ImageNum::SWFDefault = "SWF_Default";
    addEventListener(Event::ADDED_TO_STAGE, bind<&Main::init>(this));
}

void Main::init()
{
    removeEventListener(Event::ADDED_TO_STAGE, bind<&Main::init>(this));
    Script::init(Ref(this));
    MyErrorSend::useServer();
    MyErrorSend::onSendF();
    Config::mStage = stage();
    Config::playSpeedTrue = 30;
    Config::initF();
    const bool isWindows = Config::OS.contains("Windows"); // Windows is where the game is developed.
    VertionVo::StaticVer = isWindows ? 999 : Config::VerMain;
    if (!isWindows)
        Device::current().onError = [](const std::exception& error) { uncatchErrorF(error.what()); };
    make<MainClass>();
}

void Main::uncatchErrorF(const Text& error)
{
    Console::write("未处理的错误：" + error);
    if (MainManager::_instence)
        MainManager::_instence->clearF();
    if (!reported.insert(error.string()).second)
        return; // What fails in every frame is shown and sent once.
    AlertWindow::showSimpleF(SData_Strings::Alert_意外错误, record({ { "title", SData_Strings::Alert_意外错误Title } }),
        bind<Config, &Config::onRestart>(), nullptr, false, nullptr, nullptr, false, true);

    Text report = error;
    if (const Text account = LSOManager::get("账号密码")["账号"].text(); !account.isEmpty())
        report += "\n账号==" + account;
    report += "，Ver" + Introduction::version();
    report += "，" + Tool_Function::onDate_Data_to_String(Date::at(Date::now())) + "，" + Config::MainDevice;
    if (Config::nowErrorMessage)
        report += "\n" + Config::nowErrorMessage;
    if (const Text sound = SoundManagerMy::lastError)
        report += "\n sound：" + sound;
    if (MgsSocket::nowReadingCMD > 0)
        report += "\n nowCMD=" + Value(MgsSocket::nowReadingCMD).toText();
    MyErrorSend::useServer();
    MyErrorSend::onSendF(report);
}
