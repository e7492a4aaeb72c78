/*
 * Checks the store of updated resources: a table of versions by name, and beside it the files with
 * data, texts, scripts, pictures and libraries. A version says that a stored file replaces the
 * packaged one, so a file that turns out lost or damaged must also lose its version, or it would
 * not be sent again. Most tests write through a change method, read back through the matching
 * getter, and drop the instance in between where the state on disk matters. The last test kills a
 * writing process to check that versions and files still agree.
 */
#include "assets/VertionVo.h"
#include "device/hand/hand_device.h"
#include "device/temporary_folder.h"
#include "display/bitmap.h"
#include "object/statics.h"
#include "shell/Config.h"
#include "shell/Tool_Function.h"
#include "warnings.h"

#include <gtest/gtest.h>

#include <csignal>
#include <sys/wait.h>

// Its class name is the key of the table, so getData can be asked with an object as well as with a
// string.
class SData_Test final : public Object { };
REFLECT(SData_Test, Object);

namespace {

class Versions : public testing::Test {
protected:
    Versions() { Config::VerMain = 5.1; }
    // The instance outlives a single test, so it is reset here to keep versions from leaking into
    // the next one.
    ~Versions() override { Statics::reset(Lifetime::Run); }

    // Dropping the instance makes getInstance read the table from storage again, as a new start of
    // the game would.
    void startAgain()
    {
        VertionVo::instance = nullptr;
        versions = VertionVo::getInstance();
    }
    std::string path(const std::string& name) { return device.files().storage() + "/" + name; }

    // Stands before `versions`, as members are built in this order and the versions are read from
    // the device's storage.
    HandDevice device;
    Ref<VertionVo> versions = VertionVo::getInstance();
};

} // namespace

// A version of -1 is kept as 99999, and 0 deletes the entry, which leaves two of the three names.
TEST_F(Versions, AreKeptOverAStart)
{
    versions->changeVertion("SWF_Town", 5.2);
    versions->changeVertion("anniu", -1);
    versions->changeVertion("sensitive", 3);
    versions->changeVertion("sensitive", 0);
    startAgain();
    EXPECT_EQ(versions->getVertion("SWF_Town"), 5.2);
    EXPECT_EQ(versions->getVertion("anniu"), 99999);
    EXPECT_EQ(versions->getVertion("sensitive"), 0);
    EXPECT_EQ(versions->Dic_Ver->size(), 2);
}

// A table is given out only if its version is at least the main version, here 5.1: without a
// version or with 5.0 there is none, with 5.1 there is. getDataSource does not look at the
// version.
TEST_F(Versions, GiveATableOnlyForThisMainVersion)
{
    const Ref<SData_Test> table = make<SData_Test>();
    versions->changeDataSource("SData_Test", record({ { "Dic", 1 } }));
    EXPECT_EQ(VertionVo::getData(table), nullptr);
    versions->changeVertion("SData_Test", 5.0);
    EXPECT_EQ(VertionVo::getData(table), nullptr);
    EXPECT_EQ(versions->getDataSource("SData_Test")["Dic"], 1);
    versions->changeVertion("SData_Test", 5.1);
    EXPECT_EQ(VertionVo::getData(table)["Dic"], 1);
    EXPECT_EQ(VertionVo::getData("SData_Test")["Dic"], 1);
}

TEST_F(Versions, ForgetATableWhoseFileIsLostOrDamaged)
{
    expectWarning("更新的资源无法读取");
    expectWarning("damaged and put aside");
    // The first round has a version but no file, the second a file that can't be read. Starting
    // again shows that the reset to 0 was stored too.
    for (const bool isDamaged : { false, true }) {
        versions->changeVertion("SData_Test", 6);
        if (isDamaged)
            device.files().write(path("SData_Test数据.data"), "no values");
        EXPECT_EQ(VertionVo::getData("SData_Test"), nullptr);
        startAgain();
        EXPECT_EQ(versions->getVertion("SData_Test"), 0);
    }
}

TEST_F(Versions, ForgetTextsSoundsAndScriptsWhoseFileIsLost)
{
    expectWarning("更新的资源无法读取");
    for (const char* name : { "sensitive", "anniu", "Hot_Screen" })
        versions->changeVertion(name, 6);
    // Each getter gives nothing and drops the version of its own file, so the table ends up empty.
    EXPECT_FALSE(versions->getTXTSource("sensitive"));
    EXPECT_FALSE(versions->getMP3("anniu"));
    EXPECT_EQ(VertionVo::onNewASCriptClass("Hot_Screen", {}), nullptr);
    startAgain();
    EXPECT_EQ(versions->Dic_Ver->size(), 0) << "so that the server sends them again";
}

TEST_F(Versions, StartAnewWithoutAReadableTable)
{
    expectWarning("damaged and put aside");
    expectWarning("the disk is full");
    versions->changeVertion("SWF_Town", 6);
    device.files().write(path("VerControl.data"), "no values");
    startAgain();
    EXPECT_EQ(versions->getVertion("SWF_Town"), 0);
    // The unreadable table is kept under another name, not overwritten.
    EXPECT_EQ(device.files().read(path("VerControl.data.damaged")), "no values");

    device.files().remove(path("VerControl.data"));
    device.fillDisk(true);
    startAgain();
    // A version that can't be stored is an error for the caller and does not pass in silence.
    EXPECT_THROW(versions->changeVertion("SWF_Town", 6), FileError);
}

TEST_F(Versions, KeepTexts)
{
    EXPECT_FALSE(versions->getTXTSource("sensitive"));
    versions->changeTXTSource("sensitive", "坏、词");
    EXPECT_EQ(versions->getTXTSource("sensitive"), "坏、词");
    EXPECT_EQ(device.files().read(path("sensitive.txt")), "坏、词");
    // Null takes the stored text away.
    versions->changeTXTSource("sensitive", nullptr);
    EXPECT_FALSE(versions->getTXTSource("sensitive"));
}

TEST_F(Versions, PutAScriptObjectInPlaceOfAClass)
{
    expectWarning(",class Sprite");
    expectWarning("更新的资源无法读取");
    versions->change代码资源("ViewClass_Test", R"(
        class ViewClass_Test extends Sprite {
            var guest;
            function ViewClass_Test(name) { guest = name; this.addChild(new Sprite()); }
        })");
    // The source alone is not enough: without a version the script is not used.
    EXPECT_EQ(VertionVo::onNewASCriptClass("ViewClass_Test", {}), nullptr);
    versions->changeVertion("ViewClass_Test", 1);
    EXPECT_TRUE(versions->on_Have_AS代码("Games.Test.ViewClass_Test"));
    // A qualified name is looked up by its last part, so both forms find the same script. Its
    // constructor gets the arguments, and the object is a real Sprite that can hold children.
    for (const Value& type : { Value("ViewClass_Test"), Value("Games.Test::ViewClass_Test") }) {
        const Value view = VertionVo::onNewASCriptClass(type, { "hero" });
        EXPECT_EQ(view["guest"], "hero");
        EXPECT_EQ(view["numChildren"], 1);
    }
    EXPECT_FALSE(versions->on_Have_AS代码("ViewClass_Other"));
    versions->changeVertion("ViewClass_Other", 1); // The class's source is missing.
    EXPECT_EQ(VertionVo::onNewASCriptClass("ViewClass_Other", {}), nullptr);
    EXPECT_EQ(VertionVo::onNewASCriptClass(5, {}), nullptr);

    // The source breaks off in the middle, so the built-in Sprite is made instead and the version
    // is dropped.
    versions->change代码资源("Sprite", "class Sprite { function ");
    versions->changeVertion("Sprite", 1);
    EXPECT_TRUE(Value(Tool_Function::onNewClass("Sprite")).as<Sprite>()) << "a damaged script replaces nothing";
    EXPECT_EQ(versions->getVertion("Sprite"), 0);
}

TEST_F(Versions, KeepPictures)
{
    const Ref<Bitmap> bitmap = make<Bitmap>(3, 10, 0x12345678);
    bitmap->pixel(2, 9, 0x80FF0001);
    // Relies on the callback running before getPNG_BitmapData returns. The result starts as null,
    // which is also what a picture that can't be read gives.
    const auto read = [&] {
        Value read;
        versions->getPNG_BitmapData("icon", [&](const Value& picture) { read = picture; });
        return read;
    };
    versions->changePNG资源("icon", bitmap);
    const std::string file = device.files().read(path("icon.png")).value();
    // Two bytes hold the length of the mark, 12 for four characters of three bytes each. The mark
    // follows, then the width in four bytes and the first pixel: 2 + 12 + 4 + 4 = 22. The length
    // is passed explicitly because the text contains zero bytes.
    EXPECT_EQ(file.substr(0, 22), std::string("\0\x0C手动加密\0\0\0\x03\x12\x34\x56\x78", 22));
    const Ref<Bitmap> same = read().as<Bitmap>();
    ASSERT_TRUE(same);
    EXPECT_EQ(same->height(), 10);
    // The last pixel, half transparent, shows that order and alpha survive the round trip.
    EXPECT_EQ(same->pixel(2, 9), 0x80FF0001);
    versions->changePNG资源("icon", make<Bytes>("packed"));
    EXPECT_EQ(read().as<Bytes>()->data, "packed");
    // A plain PNG under the same name is read as well, so the mark is not required.
    device.files().write(path("icon.png"), bitmap->toPng());
    EXPECT_EQ(read().as<Bitmap>()->width(), 3);
    // Nothing at all, a single byte, a cut within the width (16) and one within the first pixel
    // (20). All must give null and not throw.
    for (const std::string& damaged : { std::string(), std::string("x"), file.substr(0, 16), file.substr(0, 20) }) {
        device.files().write(path("icon.png"), damaged);
        EXPECT_EQ(read(), nullptr) << damaged.size();
    }
}

// Names become file paths, so one that leads out of the storage, by ".." or as an absolute path,
// is refused both when writing and when reading.
TEST_F(Versions, StayInTheStorageDirectory)
{
    EXPECT_THROW(versions->changeTXTSource("../outside", "x"), Error);
    EXPECT_THROW(versions->changeMP3资源("../../outside", make<Bytes>("x")), Error);
    EXPECT_THROW(versions->getDataSource("/etc/passwd"), Error);
}

TEST(StoredLibraries, AreWholeAfterTheGameWasKilled)
{
    const TemporaryFolder folder;
    // The whole content is one letter that follows from the version, 'b' for 1 and 'c' for 2, so a
    // file mixed from two versions would not compare equal.
    const auto contentOf
        = [](double version) { return std::string(100'000, static_cast<char>('a' + int(version) % 26)); };
    double reached = 0;
    for (int round = 0; round < 12; ++round) {
        int ends[2];
        ASSERT_EQ(::pipe(ends), 0);
        // The child writes version after version until it is killed, and does not return into the
        // test framework.
        const pid_t game = ::fork();
        if (game == 0) {
            HandDevice device({ .storage = folder.path });
            const Ref<VertionVo> versions = VertionVo::getInstance();
            for (double version = versions->getVertion("SWF_Town") + 1;; ++version) {
                const Ref<Bytes> content = make<Bytes>(contentOf(version));
                versions->changeSWF资源("SWF_Town", content, content, content->text());
                // Comes after the files on purpose. A kill in between leaves files one version
                // ahead of the table, but not behind it, which is why the check below also accepts
                // version + 1.
                versions->changeVertion("SWF_Town", version);
                [[maybe_unused]] const auto written = ::write(ends[1], "", 1);
            }
        }
        char done;
        // Waits until at least one version is complete, so each round must get further than the
        // one before.
        ASSERT_EQ(::read(ends[0], &done, 1), 1);
        ::usleep(5000 * round); // The game gets into the next version meanwhile.
        ::kill(game, SIGKILL);
        ::waitpid(game, nullptr, 0);
        ::close(ends[0]);
        ::close(ends[1]);

        HandDevice device({ .storage = folder.path });
        const Ref<VertionVo> versions = VertionVo::getInstance();
        const double version = versions->getVertion("SWF_Town");
        EXPECT_GT(version, reached);
        reached = version;
        const std::string bytes = versions->getSWF_Bytes("SWF_Town")->data;
        EXPECT_TRUE(bytes == contentOf(version) || bytes == contentOf(version + 1)) << round;
        // The parts must come from the same version as well, not only be whole each for itself.
        EXPECT_TRUE(versions->getSWF_XML("SWF_Town") == bytes);
        versions->getSWF_BitmapData(
            "SWF_Town", [&](const Ref<Bytes>& picture) { EXPECT_TRUE(picture->data == bytes); });
        // The next child starts as a copy of this process and would otherwise inherit the instance
        // instead of reading the storage.
        Statics::reset(Lifetime::Run);
    }
}
