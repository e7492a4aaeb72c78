/*
 * Checks how the shared manager queues, loads, counts and frees swf libraries, pictures, atlases,
 * JSON, figures and sounds. The fixture writes three small libraries into its own package, and one
 * string gathers both the progress reports and the names of the callbacks, so one comparison shows
 * what happened and in which order. Loading moves on only while the device steps frames: a test
 * either calls load(), which steps until its callback has run, or steps a counted number of frames
 * to check the timing. Removal undoes one request at a time.
 */
#include "assets/VertionVo.h"
#include "assets/own_package.h"
#include "device/hearing.h"
#include "engine/assets/QAssetManager.h"
#include "object/json.h"
#include "object/serial.h"
#include "shell/SoundManagerMy.h"
#include "warnings.h"

namespace {

struct Sources : OwnPackage {
    Sources()
    {
        for (const char* name : { "SWF_A", "SWF_B", "SWF_C" })
            putLibrary(name);
        // Numbers sent on this channel are dropped. What is left are lists with the count of
        // entries still to come, so a request for two sources adds "[1][0]".
        MainManager::getInstence()->MEM->addListenF("加载进度", Function([this](const Value& value) {
            if (!value.isNumber())
                heard += writeJson(value);
        }));
    }
    Function hearing(const std::string& name)
    {
        return [this, name] { heard += name; };
    }
    // Clears first, so the result holds only what arrives during these frames, not what an earlier
    // load() left.
    std::string heardIn(int frames)
    {
        heard.clear();
        device.step(frames);
        return heard;
    }

    std::string heard;
    const Value a = list({ "SWF_A", "swf" }), b = list({ "SWF_B", "swf" }), c = list({ "SWF_C", "swf" });
};

} // namespace

// The null entry is skipped and adds no report, so the first request gives "[1][0]" for its two
// sources. An empty request reports nothing but still waits its turn. Request 5 is made inside the
// callback of 3, when 4 is already queued, and so comes last.
TEST_F(Sources, AreLoadedInTheOrderOfTheRequests)
{
    manager->addTexture(list({ a, nullptr, b }), hearing("1 "));
    EXPECT_TRUE(manager->isLoading());
    manager->addTexture(list(), hearing("2 "));
    manager->addTexture(list({ a }), [this] {
        heard += "3 ";
        manager->addTexture(list(), hearing("5 "));
    });
    manager->addTexture(list({ c }), hearing("4 "));
    EXPECT_EQ(heardIn(30), "[1][0]1 2 [0]3 [0]4 5 ");
    EXPECT_FALSE(manager->isLoading());
    EXPECT_TRUE(manager->getSwf("SWF_C"));
}

// Sources already loaded still wait out LoadWaite once, but then both reports and the callback
// come in a single frame, instead of one wait for each source.
TEST_F(Sources, ThatAreThereCostNoTime)
{
    load({ a, b });
    manager->addTexture(list({ a, b }), hearing("done"));
    EXPECT_EQ(heardIn(MySourceManager::LoadWaite), "");
    EXPECT_EQ(heardIn(1), "[1][0]done");
}

// Each request for an entry adds one to its count, and each removal takes one off. After a, a, b
// the counts are 2 and 1, so the first removal frees only SWF_B. A removal list may mix whole
// entries with bare names.
TEST_F(Sources, AreCounted)
{
    manager->removeTexture("SWF_A"); // Nothing happens to what is not loaded.
    load({ a, a, b });
    manager->removeTextures(list({ a, "SWF_B" }));
    EXPECT_TRUE(manager->getSwf("SWF_A"));
    EXPECT_FALSE(manager->getSwf("SWF_B"));
    const Ref<Swf> library = manager->getSwf("SWF_A");
    // Kept in a variable because removeTextures empties the list it is given, which the last check
    // looks at.
    const Ref<List> rest = list({ a });
    manager->removeTextures(rest);
    EXPECT_FALSE(manager->getSwf("SWF_A"));
    // The test's own reference keeps the Swf object alive, but not its pictures: those go with the
    // last count, whoever still holds the library.
    EXPECT_FALSE(library->assets()) << "its pictures are gone too";
    EXPECT_EQ(rest->length(), 0);
}

TEST_F(Sources, AreFoundWhereTheirEntriesSay)
{
    putLibrary("SWF_D", "assets/FrontSource/");
    putLibrary("SWF_E", "other/");
    put("assets/a.png", picture());
    put("icons/b.jpg", picture());
    put("parts/SWF_F.png", picture());
    put("parts/SWF_F.xml", parts);
    put("assets/MapDatas/mapdata7.json", R"({"id":7})");
    // A swf's third element is a path below assets/, unless a fourth element, true, makes it start
    // at the package root: "other/SWF_E" leads to other/SWF_E/SWF_E.bytes. For pictures and
    // atlases the third element is a folder from the root, with assets/ as the default, and for
    // JSON it is the whole file path.
    load({ list({ "SWF_D", "swf", "FrontSource/SWF_D" }), list({ "SWF_E", "swf", "other/SWF_E", true }),
        list({ "a", "png" }), list({ "b", "jpg", "icons" }), list({ "SWF_F", "atlas", "parts" }),
        list({ "mapdata7", "json", "assets/MapDatas/mapdata7.json" }) });
    EXPECT_TRUE(manager->getSprFromSwf("SWF_D", "spr_a"));
    EXPECT_TRUE(manager->getSprFromSwf("SWF_E", "spr_a"));
    EXPECT_TRUE(manager->getTexture("a"));
    EXPECT_TRUE(manager->getTexture("b"));
    // The width of 2 is that of the atlas part; the whole picture is 4 wide.
    EXPECT_EQ(manager->getTexture("img_a")->width(), 2);
    EXPECT_EQ(manager->getTextureVector("s9_")->length(), 1);
    EXPECT_EQ(manager->getJson("mapdata7"), R"({"id":7})");
    // Removing the atlas by its own name also takes away the parts cut from it, such as img_a.
    manager->removeTextures(list({ "a", "SWF_F", "mapdata7" }));
    EXPECT_FALSE(manager->getTexture("a") || manager->getTexture("img_a") || manager->getJson("mapdata7"));
}

// A request with a bad entry must still report "[0]" and call back, or everything queued behind it
// would wait for good.
TEST_F(Sources, ThatFailHoldNothingUp)
{
    expectWarning("没有对应swf的图片");
    expectWarning("SWF_D加载失败，重新加载！the packed data are damag");
    expectWarning("SWF_D无法加载，跳过！");
    // The picture and the part list are good, so only the damaged .bytes file can make SWF_D fail.
    put("assets/SWF_D/SWF_D.png", picture());
    put("assets/SWF_D/SWF_D.xml", parts);
    put("assets/SWF_D/SWF_D.bytes", "damaged");
    struct Case {
        Value entry;
        bool counts; // The entry counts as loaded, though there is nothing.
        const char* line = "";
    };
    // Every entry gets a request of its own. A missing png is the one case that counts as loaded,
    // so it has to be removed like a real one.
    for (const auto& [entry, counts, line] : {
             Case{ list({ "SWF_None", "swf" }), false, "没有对应swf的图片：SWF_None" },
             Case{ list({ "SWF_D", "swf" }), false, "SWF_D无法加载，跳过！" },
             Case{ list({ "none", "png" }), true },
             Case{ list({ "none", "json" }), false },
             Case{ list({ "hero", "qmc" }), false },
             Case{ list({ "x", "no such type" }), false },
             Case{ list({ "", "swf" }), false },
             Case{ "no list", false },
         }) {
        heard.clear();
        load({ entry });
        EXPECT_EQ(heard, "[0]") << entry.toText().string();
        EXPECT_EQ(manager->isLoaded(entry[0].text()), counts) << entry.toText().string();
        // Cases without a line pass here, because an empty string is found in any log.
        EXPECT_NE(log.find(line), log.npos) << line;
        manager->removeTexture(entry[0].text());
    }
    // The failure is not remembered: once the files are whole, the same entry loads.
    putLibrary("SWF_D"); // A later request tries it again.
    load({ list({ "SWF_D", "swf" }) });
    EXPECT_TRUE(manager->getSwf("SWF_D"));
}

// A stored figure that can't be used must not hide the packaged one. Its version also falls back
// to 0.
TEST_F(Sources, WhoseFiguresAreDamagedInStorageComeFromThePackage)
{
    expectWarning("hero");
    const auto figure = [](const char* mark) {
        return serialize(record({ { "fileName", "hero" }, { "mark", mark },
            { "mcObjs", record({ { "root", record({ { "totalFrame", 1 } }) } }) } }));
    };
    put("assets/hero/hero.qmc", figure("packaged"));
    const std::string stored = device.files().storage() + "/qmc/hero/hero.qmc";
    const Ref<VertionVo> versions = VertionVo::getInstance();
    struct Case {
        std::string file;
        const char* mark;
        int version;
    };
    // The stored file is in turn whole, cut off after 20 bytes, absent, and readable but naming a
    // page picture that does not exist. Only the first is used and keeps version 6.
    for (const auto& [file, mark, version] :
        {
            Case{ figure("stored"), "stored", 6 },
            Case{ figure("stored").substr(0, 20), "packaged", 0 },
            Case{ "", "packaged", 0 },
            Case{
                serialize(record({ { "fileName", "hero" },
                    { "aliasObj", record({ { "hero", record({ { "p", record({ { "page", "lost.png" } }) } }) } }) } })),
                "packaged", 0 },
        }) {
        SCOPED_TRACE(file.size());
        // The empty string stands for no file at all, not for an empty file.
        if (file.empty())
            device.files().remove(stored);
        else
            device.files().write(stored, file);
        // Set again in each round, since a damaged file resets it to 0.
        versions->changeVertion("hero", 6);
        load({ list({ "hero", "qmc" }) });
        EXPECT_EQ(QAssetManager::getInstance()->getLibObj("hero")["mark"], mark);
        EXPECT_EQ(versions->getVertion("hero"), version) << "the server sends a damaged one again";
        // Without this the next round would find the figure already loaded and not read the
        // storage again.
        manager->removeTexture("hero");
    }
}

// Both files end in .mp3 though one entry says "wav", so the type does not decide the file's
// ending. The optional third element is a folder below Sound/ and becomes part of the sound's
// name: "effects/buy".
TEST_F(Sources, MayBeSounds)
{
    put("Sound/anniu.mp3", wave());
    put("Sound/effects/buy.mp3", wave());
    const Value plain = list({ "anniu", "mp3" }), inFolder = list({ "buy", "wav", "effects" });
    Config::isLowphone = true;
    // On a low phone the request still completes, but not even the sound manager is created.
    load({ plain });
    EXPECT_FALSE(SoundManagerMy::instance);
    Config::isLowphone = false;
    load({ plain, inFolder });
    const Ref<SoundManagerMy> sounds = SoundManagerMy::getInstance();
    EXPECT_TRUE(sounds->haveSound("anniu") && sounds->haveSound("effects/buy"));
    // The plain entry stands here twice because it was requested twice, the first time on the low
    // phone.
    manager->removeTextures(list({ plain, plain, inFolder }));
    EXPECT_FALSE(sounds->haveSound("anniu") || sounds->haveSound("effects/buy"));
}

TEST_F(Sources, GiveDisplayObjectsByName)
{
    expectWarning("没有SWF");
    load({ a });
    EXPECT_EQ(manager->getImgFromSwf("SWF_A", "img_a")->swfName, "SWF_A");
    EXPECT_EQ(manager->getTextureFromSWF("SWF_A", "img_a")->width(), 2);
    struct Case {
        const char* library;
        const char* name;
        Class* type;
    };
    // The prefix of the name picks the class: img_ and s9_ give an image, spr_ a sprite, mc_ a
    // movie clip. An unknown name or library, or a null for either, gives null and does not throw.
    for (const auto& [library, name, type] : {
             Case{ "SWF_A", "img_a", &classOf<SwfImage>() },
             Case{ "SWF_A", "s9_a", &classOf<SwfImage>() },
             Case{ "SWF_A", "spr_a", &classOf<SwfSprite>() },
             Case{ "SWF_A", "mc_a", &classOf<SwfMovieClip>() },
             Case{ "SWF_A", "img_none", nullptr },
             Case{ "SWF_A", "btn_a", nullptr },
             Case{ "SWF_A", nullptr, nullptr },
             Case{ "SWF_None", "img_a", nullptr },
             Case{ nullptr, "img_a", nullptr },
         }) {
        const Ref<DisplayObject> object = manager->getObjFromSwf(library, name);
        EXPECT_EQ(object ? &object->objectClass() : nullptr, type) << (name ? name : "");
    }
    EXPECT_NE(log.find("没有SWF：SWF_None"), log.npos);
}

// With RemoveWaite at 10, the first removal happens at once and the next one eleven frames later.
// SWF_B is requested again before its turn, so it stays and costs no wait of its own: SWF_C goes
// at frame 11 and the load reports at frame 22.
TEST_F(Sources, GoOneByOneOnSlowDevices)
{
    load({ a, b, c });
    MySourceManager::RemoveWaite = 10;
    manager->removeTextures(list({ a, b, c }));
    manager->addTexture(list({ b }), hearing("loaded")); // The texture is asked for in time, and so stays.
    const auto there = [&] {
        std::string names;
        // Skips the four characters of "SWF_", so the result reads like "-BC", with a dash for
        // each library that is gone.
        for (const char* name : { "SWF_A", "SWF_B", "SWF_C" })
            names += manager->getSwf(name) ? name + 4 : "-";
        return names;
    };
    EXPECT_EQ(there(), "-BC");
    EXPECT_EQ(heardIn(10), "");
    EXPECT_EQ(there(), "-BC");
    EXPECT_EQ(heardIn(1), "");
    EXPECT_EQ(there(), "-B-");
    EXPECT_EQ(heardIn(10), "");
    EXPECT_EQ(heardIn(1), "[0]loaded") << "a load waits for the removals";
}

// Destroying the manager frees everything at once in spite of RemoveWaite, and drops the
// unfinished request without calling it back.
TEST_F(Sources, EndWithTheDisplay)
{
    MySourceManager::RemoveWaite = 10;
    load({ a, b });
    const Ref<Swf> library = manager->getSwf("SWF_B");
    manager->addTexture(list({ c }), hearing("never"));
    device.step(2);
    manager->destroyF();
    EXPECT_FALSE(library->assets()) << "at once, for the frame loop ends too";
    EXPECT_FALSE(MySourceManager::instance);
    // load() works through this member, so it must be replaced by the new instance before the next
    // request.
    manager = MySourceManager::getInstance();
    heard.clear();
    load({ a });
    EXPECT_EQ(heard, "[0]");
    // Gives leftovers of the old manager time to show: a late removal would take SWF_A, and a late
    // load would bring SWF_C.
    device.step(30);
    EXPECT_TRUE(manager->getSwf("SWF_A"));
    EXPECT_FALSE(manager->getSwf("SWF_C"));
}
