#include "assets/loaded_assets.h"
#include "engine/assets/LoadFile.h"
#include "engine/base/DebugWindow.h"
#include "engine/base/MessageChannel.h"
#include "engine/base/QHitCheck.h"
#include "engine/base/SaveLogic.h"
#include "engine/base/Util.h"
#include "engine/movie/QShap.h"
#include "engine/world/QWorld.h"
#include "object/json.h"
#include "script/parser/DY.h"
#include "script/parser/Script.h"

namespace {

struct EngineValues : LoadedAssets { };

// What plays the engine's server or worker: it notes what it is told.
struct Heard {
    Function note(const char* name)
    {
        return [this, name](Arguments given) {
            const Ref<List> all = list();
            all->push(given);
            text += name + writeJson(all) + "\n";
        };
    }
    std::string take() { return std::exchange(text, {}); }
    std::string text;
};

} // namespace

TEST_F(EngineValues, AreReadWrittenAndNamed)
{
    EXPECT_EQ(writeJson(Util::formatParams("a:1;b;c:2:3;a:2")), R"({"a":"1","c":"2:3","b":null})");
    EXPECT_EQ(writeJson(Util::colorToRGB(0x123456)), R"({"r":18,"g":52,"b":86})");
    EXPECT_EQ(Util::RGBToColor(18, 52, 86), 0x123456);
    for (const auto& [bytes, text] : std::initializer_list<std::pair<double, const char*>>{
             { 0, "0.00 B" }, { 1024, "1024.00 B" }, { 1536, "1.50 KB" }, { 1e15, "909.49 TB" } })
        EXPECT_EQ(Util::formatByteArraySize(bytes), text);
    EXPECT_EQ(Util::getJobName(3), "法师");
    EXPECT_EQ(Util::getJobName(4), "");
    EXPECT_EQ(Util::getNameByJobID("法师"), "3");
    EXPECT_EQ(Util::getNameByJobID("厨师"), "厨师");
    const Point turned = Util::rotationPoint(M_PI / 2, { 1, 0 }, Point{ 10, 10 });
    EXPECT_NEAR(turned.x, 10, 1e-9);
    EXPECT_NEAR(turned.y, 11, 1e-9);

    const Ref<List> lines = list({ record({ { "rand", 1 }, { "id", "a" } }), record({ { "id", "b" } }),
        record({ { "rand", 1 }, { "id", "c" } }) });
    Util::checkTalkRand(lines);
    EXPECT_EQ(lines->length(), 2) << "one of the random lines stays";
    const Ref<List> copy = Util::clone(lines).to<Ref<List>>();
    copy->at(0).set("id", "z");
    EXPECT_NE(lines->at(0)["id"], "z");

    Util::timestamp(1000);
    device.turnClock(3600000);
    EXPECT_LE(Util::timestamp(), 11000) << "who turns the clock wins ten seconds";
}

TEST_F(EngineValues, OfTheAuthoringToolsAreMeasuredAnew)
{
    const Value filters = Util::getFilterArr(parseJson(R"([{"name":"DropShadowFilter","angle":90,"distance":3},
        {"name":"BlurFilter","blurX":20},{"name":"GlowFilter","color":255,"alpha":0.5,"blurX":6,"strength":4}])"));
    EXPECT_EQ(filters[0]["blur"], 6);
    EXPECT_EQ(filters[0]["alpha"], 3);
    EXPECT_EQ(filters[0]["color"], 255);
    EXPECT_EQ(filters[1]["blurX"], 2);
    EXPECT_NEAR(filters[2]["angle"].number(), M_PI / 2, 1e-9);

    const Ref<QShap> shape = make<QShap>();
    shape->drawCanvas(parseJson(R"([{"color":0,"alpha":1},{"commands":[1,6,2,2],"data":[0,0,10,0,0,10]},"ef"])"));
    EXPECT_EQ(shape->width(), 10) << "a curve without its numbers is left out, and no line after it";
}

TEST_F(EngineValues, HitWhatOverlapsAndLeaveOnTheShorterSide)
{
    EXPECT_TRUE(QHitCheck::checkHitPoint(0, 0, 10, 10, { 10, 10 }));
    EXPECT_FALSE(QHitCheck::checkHitPoint(0, 0, 10, 10, { 10.001, 5 }));
    EXPECT_FALSE(QHitCheck::checkIsHit(0, 0, 10, 10, 10, 0, 20, 10)) << "they only touch";
    EXPECT_TRUE(QHitCheck::checkIsHit(0, 0, 10, 10, 9, 9, 20, 20));
    EXPECT_TRUE(QHitCheck::checkIsHit(5, 5, 5, 5, 0, 0, 10, 10));
    EXPECT_EQ(QHitCheck::crossX(0, 10, 8, 20), -2);
    EXPECT_EQ(QHitCheck::crossX(8, 18, 0, 10), 2);
    EXPECT_EQ(QHitCheck::crossPoint(0, 0, 10, 10, 5, 5, 20, 20), (Point{ 7.5, 7.5 }));

    // A triangle in the left upper half of its box.
    const Value area = record({ { "x", 100 }, { "y", 100 }, { "w", 20 }, { "h", 20 }, { "i_s", 2 },
        { "igd", parseJson(R"([{"color":0,"alpha":1},{"commands":[1,2,2,2],"data":[0,0,10,0,0,10,0,0]},"ef"])") } });
    EXPECT_TRUE(QHitCheck::checkHitPointObject(area, { 104, 104 }));
    EXPECT_FALSE(QHitCheck::checkHitPointObject(area, { 118, 118 }));
    EXPECT_FALSE(QHitCheck::checkHitPointObject(area, { 99, 104 }));

    const Ref<QShap> outline = make<QShap>();
    for (int times = 0; times < 2; ++times)
        Util::draw(area["igd"], outline);
    EXPECT_LT(outline->getBounds(nullptr).x, 0) << "a line runs around what is filled";

    const Ref<Quad> box = make<Quad>(10, 10);
    EXPECT_TRUE(QHitCheck::getDisplayAreaObject(box).isAbsent());
    EXPECT_FALSE(QHitCheck::checkHitDisplay(box, 5, 5));
    Config::NowGpu->stage->addChild(box);
    box->x(50);
    EXPECT_TRUE(QHitCheck::checkHitDisplay(box, 55, 5));
}

TEST_F(EngineValues, SwitchTheLightsOfAWorldIfThereIsOne)
{
    Heard heard;
    Util::setLightShadowVisible("lamp", false);
    const Value lamp = record({ { "o", record({ { "id", "lamp" }, { "visible", true } }) } });
    QWorld::instance = record({ { "lightShadowV", list({ lamp }) }, { "removeLightShadow", heard.note("removed ") },
        { "flushShadowPosition", heard.note("placed ") } });
    for (const bool isVisible : { true, false, false, true })
        Util::setLightShadowVisible("lamp", isVisible);
    EXPECT_EQ(heard.take(), "removed [{\"o\":{\"id\":\"lamp\",\"visible\":false}}]\nplaced []\nplaced []\n");
}

TEST_F(EngineValues, AreStoredHereOrOnTheServer)
{
    Heard heard;
    const Ref<SaveLogic> store = SaveLogic::getInstance();
    store->saveObject("hero", record({ { "level", 3 } }), false, heard.note("saved "), "me");
    store->saveObject("none", nullptr, false, heard.note("removed "));
    store->getObject("hero", false, heard.note("loaded "), "me");
    EXPECT_EQ(heard.take(), "saved [1,\"me\"]\nremoved [1,null]\nloaded [1,{\"level\":3},\"me\"]\n");
    EXPECT_EQ(make<SaveLogic>()->getObject("hero")["level"], 3) << "it is in the file";
    store->logout();
    EXPECT_TRUE(store->getObject("hero").isAbsent());
    store->saveObject("far", 1, true, heard.note("never "));
    EXPECT_EQ(heard.take(), "") << "there is no server";

    const char* answer = "result";
    const Function send = [&](const Value& request, const Function& reply) {
        heard.text += writeJson(request) + "\n";
        reply(record({ { "type", answer }, { "data", 7 } }));
    };
    Util::httpConnect = record({ { "send", send } });
    store->saveObject("far", 1, true, heard.note("saved "), "me");
    Script::init();
    Script::LoadFromString("class Saver { var got; function onSaved(result) { got = result; } }");
    const Value saver = Script::New("Saver", {});
    store->saveObject("near", 1, false, saver["onSaved"].function());
    EXPECT_EQ(saver["got"], 1) << "it takes no context";
    answer = "error";
    store->saveObject("far", 2, true, heard.note("saved "), "me");
    store->getObject(
        "far", true,
        [&](const Value& value, const Value& context) {
            heard.text += value.toText().string() + context.toText().string();
        },
        "me");
    EXPECT_EQ(heard.take(),
        "{\"type\":\"saveJson\",\"roleId\":1,\"name\":\"far\",\"data\":1}\nsaved [1,\"me\"]\n"
        "{\"type\":\"saveJson\",\"roleId\":1,\"name\":\"far\",\"data\":2}\nsaved [0,\"me\"]\n"
        "{\"type\":\"getJson\",\"roleId\":1,\"name\":\"far\"}\n7me");
}

TEST_F(EngineValues, FindTheirWayToTheDiskAsSoonAsItHasRoom)
{
    expectWarning("the disk is full");
    SaveLogic::getInstance()->saveObject("gold", 10);
    device.fillDisk(true);
    SaveLogic::getInstance()->saveObject("gold", 25);
    device.step(11 * 30);
    device.fillDisk(false);
    EXPECT_EQ(make<SaveLogic>()->getObject("gold"), 10);
    device.step(11 * 30);
    EXPECT_EQ(make<SaveLogic>()->getObject("gold"), 25);
}

TEST_F(EngineValues, OutliveAStartAtWhichTheyCantBeRead)
{
    expectWarning("Can't read");
    SaveLogic::getInstance()->saveObject("gold", 10);
    const Ref<SaveLogic> next = make<SaveLogic>();
    device.failReads("gameSave.data", 1);
    EXPECT_TRUE(next->getObject("gold").isAbsent());
    next->saveObject("name", "艾登");
    EXPECT_EQ(make<SaveLogic>()->getObject("gold"), 10);
}

TEST_F(EngineValues, AWorkerAnswersWhoAskedIt)
{
    Heard heard;
    const Function share = [&](const Value& name, const Value& value) {
        heard.text += name.toText().string() + (value.isAbsent() ? " cleared\n" : " set\n");
    };
    const Function start = [&] { heard.text += "started\n"; };
    Util::createWorker = [=](const Value&) { return record({ { "setSharedProperty", share }, { "start", start } }); };
    Util::setWorkerByteArray(make<Bytes>("program"));
    EXPECT_EQ(heard.take(), "mainToWorker set\nworkerToMain set\nstarted\n");
    const Ref<MessageChannel> asked = Util::mainToWorker.to<Ref<MessageChannel>>();
    asked->addEventListener(
        MessageChannel::CHANNEL_MESSAGE, [&](const Ref<Event>& event) { heard.text += writeJson(event->data) + "\n"; });
    Util::workerExec(make<Bytes>("file"), "qmc", heard.note("parsed "), "me", 1);
    Util::getWorkerObject(record({ { "type", "mcObj" } }), heard.note("found "), list({ "more" }));
    EXPECT_EQ(
        heard.take(), "byteArray_1 set\n{\"type\":\"qmc\",\"id\":1,\"isSyncLoad\":1}\n{\"type\":\"mcObj\",\"id\":2}\n");
    const Ref<MessageChannel> answers = Util::workerToMain.to<Ref<MessageChannel>>();
    answers->send(record({ { "type", "debug" }, { "value", "busy" } }));
    for (const int id : { 2, 1, 1 })
        answers->send(record({ { "id", id }, { "libObj", id * 10 } }));
    EXPECT_EQ(heard.take(),
        "byteArray_2 cleared\nfound [20,\"more\"]\nbyteArray_1 cleared\nparsed [10,\"me\"]\nbyteArray_1 cleared\n");
}

TEST_F(EngineValues, TheLogIsCopiedByADoubleClickAndClosedByALongPress)
{
    Config::mStage = Screen::current().classic;
    const Ref<DebugWindow> window = DebugWindow::getInstance();
    window->show();
    device.clipboard("before");
    const auto click = [&] { window->dispatchEventWith(MouseEvent::CLICK); };
    click();
    device.step(9);
    click();
    EXPECT_EQ(device.clipboard(), "before");
    device.step(8);
    click();
    EXPECT_EQ(device.clipboard(), "");
    window->dispatchEventWith(MouseEvent::MOUSE_DOWN);
    device.step(59);
    window->dispatchEventWith(MouseEvent::MOUSE_UP);
    device.step(10);
    EXPECT_TRUE(window->parent());
    window->dispatchEventWith(MouseEvent::MOUSE_DOWN);
    device.step(61);
    EXPECT_FALSE(window->parent());

    const Ref<LoadFile> files = make<LoadFile>();
    files->loadApplicationPath("/missing.png", nullptr);
    device.step(5);
    EXPECT_FALSE(window->parent());
    Util::isAutoShowDebug = true;
    files->loadTmpApplicationPath("/missing.png", nullptr);
    device.step(5);
    EXPECT_FALSE(window->parent()) << "what the storage lacks may be in the package";
    files->loadApplicationPath("/missing.png", nullptr);
    device.step(5);
    EXPECT_TRUE(window->parent());
}

TEST_F(EngineValues, StoredAddressesGoBeforeThoseOfTheGame)
{
    Heard heard;
    const Function server = heard.note("server"), client = heard.note("client");
    for (int times = 0; times < 2; ++times)
        Util::addServerURLModifyListener(server);
    Util::addClientURLModifyListener(client);
    Util::serverURL = list({ "http://game" });
    Util::downloadURL = list({ "http://files" });
    Util::updateSaveServerURL();
    EXPECT_EQ(Util::serverURLArr, Util::serverURL);
    EXPECT_EQ(heard.take(), "server[]\n") << "the clients have none before and after";

    SaveLogic::getInstance()->saveObject("serverURL", "own;HTTPS://other");
    SaveLogic::getInstance()->saveObject("downloadURL", "mirror");
    Util::updateSaveServerURL();
    EXPECT_EQ(Util::serverURLArr, Util::serverURL) << "it is in use";
    EXPECT_EQ(writeJson(Util::downloadURLArr), R"(["http://mirror"])");
    Util::updateSaveServerURL("serverURL");
    EXPECT_EQ(writeJson(Util::serverURLArr), R"(["http://own","HTTPS://other"])");
    EXPECT_EQ(heard.take(), "server[]\n");
}
