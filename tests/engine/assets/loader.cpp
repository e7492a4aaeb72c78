#include "assets/own_package.h"
#include "engine/assets/QAssetManager.h"
#include "engine/base/MessageChannel.h"
#include "engine/base/QSetTimeout.h"
#include "engine/base/Util.h"
#include "object/json.h"
#include "object/serial.h"

namespace {

struct Loader : OwnPackage {
    void putEngineLibrary(const std::string& path, const std::string& name, const std::string& more = "")
    {
        put(path, serialize(R"({"fileName":")" + name + "\"" + more + "}"));
    }
    Function hear(const std::string& what)
    {
        return [this, what](const Value& object, const Value& value) {
            const Text name = object["fileName"].text();
            heard += what + ":"
                + (name                     ? name.string()
                        : object.isAbsent() ? "none"
                                            : "it")
                + "," + value.toText().string() + " ";
        };
    }
    std::string load()
    {
        std::string progress;
        bool isDone = false;
        loader->loadQueue([&](double share) {
            progress += numberToString(std::round(share * 100) / 100) + " ";
            isDone = share == 1;
        });
        for (int frames = 0; !isDone && frames < 200; ++frames)
            device.step();
        return progress;
    }
    std::string take() { return std::exchange(heard, {}); }

    Ref<QAssetManager> loader = QAssetManager::getInstance();
    std::string heard;
};

} // namespace

TEST_F(Loader, LoadsEachPathOnceForAllWhoAsk)
{
    putEngineLibrary("res/a.qmc", "A");
    put("res/table.json", R"({"rows":3})");
    loader->addLoad("a.qmc", nullptr, hear("first"), 1);
    loader->addLoad("a.qmc", nullptr, hear("second"), 2);
    const Function third = hear("third");
    for (const int value : { 1, 2, 1 })
        loader->addLoad("table.json", nullptr, third, value);
    loader->addLoad("missing.qmc", nullptr, hear("missing"), 0);
    EXPECT_EQ(load(), "0 0.33 0.67 1 ");
    EXPECT_EQ(take(), "second:A,2 first:A,1 third:it,2 third:it,1 missing:none,0 ");
    EXPECT_EQ(loader->getLibObj("A"), loader->getLibObj("A.qmc"));
    EXPECT_EQ(loader->getLibObj("table.json")["rows"], 3);
    EXPECT_TRUE(loader->getLibObj("table").isAbsent());

    loader->addLoad("a.qmc", nullptr, hear("late"), 3);
    EXPECT_EQ(take(), "") << "it hears with the next start";
    EXPECT_EQ(load(), "0 1 ");
    EXPECT_EQ(take(), "late:A,3 ");

    device.files().write(device.files().storage() + "/res/a.qmc", serialize(R"({"fileName":"Newer"})"));
    loader->disposeLib("A");
    EXPECT_TRUE(loader->getLibObj("A").isAbsent());
    loader->addLoad("a.qmc");
    load();
    EXPECT_FALSE(loader->getLibObj("Newer").isAbsent()) << "updated files come first";

    loader->addLoad("table.json", "sub", hear("first"), 1);
    loader->loadStart();
    loader->currRemove();
    loader->addLoad("table.json", nullptr, hear("second"), 2);
    load();
    EXPECT_EQ(take(), "first:none,1 second:it,2 ") << "the one that was loading goes to its end";
}

TEST_F(Loader, LoadsWhatALibraryNeedsAndLetsItGoWithTheLast)
{
    putEngineLibrary("res/a.qmc", "a", R"(,"rely":"sub/c.qmc; ;b.qmc")");
    putEngineLibrary("res/d.qmc", "d", R"(,"rely":"b.qmc")");
    putEngineLibrary("res/b.qmc", "b");
    putEngineLibrary("res/sub/c.qmc", "c");
    loader->addLoad("a.qmc");
    loader->addLoad("d.qmc");
    load();
    const auto there = [&] {
        std::string names;
        for (const char* name : { "a", "b", "c", "d" })
            if (!loader->getLibObj(name).isAbsent())
                names += name;
        return names;
    };
    EXPECT_EQ(there(), "abcd");
    loader->disposeLib("a");
    EXPECT_EQ(there(), "bd");
    loader->disposeAll(list({ "b.qmc" }));
    EXPECT_EQ(there(), "b") << "it is kept, though nobody needs it any more";

    loader->addLoad("a.qmc");
    loader->loadStart();
    while (loader->getLibObj("a").isAbsent())
        device.step();
    loader->stopLoad();
    loader->disposeLib("a");
    loader->addLoad("a.qmc");
    load();
    EXPECT_EQ(there(), "abc") << "what was stopped is loaded when it is needed again";
}

TEST_F(Loader, EndsWhatItsClipsHaveMadeWithTheLibrary)
{
    putEngineLibrary("res/a.qmc", "a", R"(,"mcObjs":{"root":{"totalFrame":1,"layers":[]}})");
    loader->addLoad("a.qmc");
    load();
    const Ref<Texture> shadow = Texture::fromColor(2, 2), panel = Texture::fromColor(2, 2);
    const Value library = loader->getLibObj("a");
    library["mcObjs"]["root"].set("shadowObj", record({ { "1", record({ { "t", shadow } }) } }));
    library.set("tmpTexture", list({ panel }));
    loader->disposeLib("a");
    EXPECT_TRUE(shadow->root()->isDisposed());
    EXPECT_TRUE(panel->root()->isDisposed());
}

TEST_F(Loader, SpreadsAreasOverTheirFramesTheLastFirst)
{
    const Value clip = parseJson(R"({"totalFrame":3,"layers":[],"areaObject":{"0":[{"id":"a","fNum":2},
        {"id":"b","fNum":1}],"1":[{"id":"c","fNum":1}]}})");
    QAssetManager::unMcObject(clip);
    std::string all;
    for (int frame = 0; frame < 3; ++frame) {
        for (const Value area : *clip["frameLayer"][frame]["area"].to<Ref<List>>())
            all += area["id"].toText().string();
        all += " ";
    }
    EXPECT_EQ(all, "ab cba ac ");
    EXPECT_FALSE(clip["areaObject"][0][0].has("fNum"));
}

TEST_F(Loader, LetsAWorkerDecodeWhatMayComeLater)
{
    std::string disposed;
    const Function nothing = [] {};
    Util::createWorker = [=](const Value&) {
        return record({ { "setSharedProperty", nothing }, { "start", nothing } });
    };
    Util::setWorkerByteArray(make<Bytes>("program"));
    Util::mainToWorker.to<Ref<MessageChannel>>()->addEventListener(
        MessageChannel::CHANNEL_MESSAGE, [&](const Ref<Event>& event) {
            if (event->data["type"] == "dispose")
                disposed += event->data["tid"].toText().string();
            else
                Util::workerToMain.to<Ref<MessageChannel>>()->send(record(
                    { { "id", event->data["id"] }, { "libObj", record({ { "fileName", "far" }, { "tid", 7 } }) } }));
        });
    putEngineLibrary("res/a.qmc", "a");
    putEngineLibrary("res/b.qmc", "b");
    loader->addLoad("a.qmc", nullptr, hear("a"), 0, nullptr, "/res", false, 1);
    loader->addLoad("b.qmc", nullptr, hear("b"), 0);
    load();
    EXPECT_EQ(take(), "a:far,0 b:b,0 ");
    loader->disposeLib("far");
    EXPECT_EQ(disposed, "7");
}

TEST_F(Loader, RefusesWhatIsNoLibrary)
{
    expectWarning(".qmc");
    expectWarning(".swf");
    put("res/noise.qmc", "noise");
    put("res/number.qmc", serialize(7));
    put("res/endless.qmc", serialize(R"({"fileName":"endless","mcObjs":{"root":{"totalFrame":1e12,"layers":[]}}})"));
    put("res/span.qmc",
        serialize(R"({"fileName":"span","mcObjs":{"root":{"totalFrame":1,"layers":[[{"frameNum":1e9,"x":1}]]}}})"));
    put("secret.qmc", serialize(R"({"fileName":"secret"})"));
    put("res/program.swf", "program");
    for (const char* file : { "noise.qmc", "number.qmc", "endless.qmc", "span.qmc", "../secret.qmc", "program.swf" })
        loader->addLoad(file, nullptr, hear(file), 0);
    load();
    EXPECT_EQ(take(),
        "noise.qmc:none,0 number.qmc:none,0 endless.qmc:none,0 span.qmc:none,0 ../secret.qmc:none,0 "
        "program.swf:none,0 ");
}

TEST_F(Loader, LeavesOutPicturesThatItCannotHave)
{
    putEngineLibrary("res/a.qmc", "a",
        R"(,"scale":2,"imgArr":[{"name":"good"},{"name":"lost"},{"name":"torn"}],"aliasObj":{"ghost":{"a":"","p":{"x":"y.png"}}})");
    put("res/a/good.xml",
        R"(<A imagePath="good.png"><S name="part" x="2" y="0" width="2" height="4" fx="1" fy="1" fw="3"
        fh="9"/><S name="small" width="4" height="4" sw="4"/><S name="part" width="1"/></A>)");
    put("res/a/good.png", picture());
    put("res/a/torn.xml", R"(<A imagePath="torn.png"/>)");
    put("res/a/torn.png", "torn");
    expectWarning("a  lost  has no description");
    expectWarning("a  torn  can't be read");
    expectWarning("picture");
    expectWarning("a  ghost  lacks its picture");
    loader->addLoad("a.qmc", nullptr, nullptr, nullptr, "dark");
    load();
    const Ref<Texture> part = loader->getLibTexture("a", "part");
    ASSERT_TRUE(part);
    EXPECT_EQ(part->width(), 3);
    EXPECT_EQ(part->height(), 9);
    EXPECT_EQ(loader->getTextureObject("a", "part")["rect"]["x"], 1) << "in points";
    EXPECT_EQ(loader->getLibTexture("a", "small")->width(), 4) << "shown as wide as its source";
    EXPECT_EQ(loader->getLibTexture("a", "good")->width(), 2);
    EXPECT_NE(part->root()->bitmap()->pixel(0, 0), 0xFFFF0000) << "it is darkened";
    EXPECT_FALSE(loader->getLibTexture("a", "torn"));
    EXPECT_EQ(loader->getLibObj("a")["aliasObj"].as<Map>()->size(), 0);
}

TEST_F(Loader, DropsAnyNumberOfRecordsThatAreNoPictures)
{
    const Ref<List> records = list();
    for (int index = 0; index < 10000; ++index)
        records->add(index);
    put("res/a.qmc", serialize(record({ { "fileName", "a" }, { "imgArr", records } })));
    expectWarning("is no picture");
    loader->addLoad("a.qmc");
    load();
    EXPECT_EQ(loader->getLibObj("a")["imgArr"]["length"], 0);
}

TEST_F(Loader, IsEndedByARestartOfTheEngine)
{
    putEngineLibrary("res/a.qmc", "a");
    loader->addLoad("a.qmc");
    load();
    const Ref<Quad> instance = make<Quad>();
    instance->addEventListener("x", [] {});
    Util::instanceManage()->add(nullptr);
    Util::instanceManage()->add(instance);
    Util::restartFun = [this] { heard += "restart"; };
    QSetTimeout::getInstance()->timeScale(4);
    Util::restart();
    EXPECT_FALSE(instance->hasEventListener("x")) << "it is disposed";
    EXPECT_TRUE(loader->getLibObj("a").isAbsent());
    EXPECT_EQ(take(), "restart");
    EXPECT_EQ(QSetTimeout::getInstance()->timeScale(), 1) << "the clock is another one";
    EXPECT_EQ(Util::getURLArr("a.b;HTTPS://c")->join(" "), "http://a.b HTTPS://c");
}
