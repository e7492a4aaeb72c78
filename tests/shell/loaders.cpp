/*
 * Checks loading, saving, choosing and unpacking of files through MyLoader and Tool_File. The
 * fixture writes a few small files into a package folder of its own and gives it to a HandDevice.
 * Most answers arrive through a callback while the device makes its steps, so the tests step first
 * and then look at what was kept. A failed load usually arrives as null, whereas direct reading
 * throws.
 */
#include "device/crypto.h"
#include "device/hand/hand_device.h"
#include "display/quad.h"
#include "object/statics.h"
#include "shell/MyLoader.h"
#include "shell/Tool_File.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <unistd.h>

namespace {

class Loaders : public testing::Test {
protected:
    Loaders()
    {
        write("a.png", make<Bitmap>(3, 2, 0xFF112233)->toPng());
        write("a.txt", "\uFEFF金");
        write("a.json", "{}");
        write("damaged.png", "no picture");
    }
    ~Loaders() override
    {
        Statics::reset(Lifetime::Run);
        // Removes the folder around the package as well, which was made for this process alone.
        std::filesystem::remove_all(std::filesystem::path(folder).parent_path());
    }

    void write(const char* name, std::string_view bytes) { device.files().write(pathOf(name), bytes); }
    std::string pathOf(const char* name) const { return folder + "/" + name; }

    // What arrives in the next frame.
    Value load(const Text& type, const Value& address)
    {
        // Stays "nothing" if the callback isn't called, which differs from null, the answer to a
        // failed load. The callback's "more" would show surplus arguments.
        Value loaded = "nothing";
        make<MyLoader>(
            type, address, [&](Arguments given) { loaded = given.size() == 1 ? given[0] : "more"; }, 0);
        device.step();
        return loaded;
    }

    // The process number keeps test runs at the same time apart. The folder must be declared
    // before the device, whose options use it.
    const std::string folder = testing::TempDir() + "loaders-" + std::to_string(::getpid()) + "/loaders";
    HandDevice device{ HandDevice::Options{ .package = folder } };
};

} // namespace

TEST_F(Loaders, LoadByTypeAndEnding)
{
    // Without a type the ending decides: an Image for png, text for txt, and for json the raw
    // Bytes, here 2 of them. The mark at the start of a.txt is not part of the text. A given type
    // overrules the ending.
    EXPECT_EQ(load(nullptr, "a.png")["width"], Value(3));
    EXPECT_EQ(load(nullptr, "a.txt"), Value("金"));
    EXPECT_EQ(load("str", pathOf("a.json")), Value("{}"));
    EXPECT_EQ(load(nullptr, "a.json")["length"], Value(2));
    EXPECT_TRUE(load("bytePic", make<Bytes>(*device.files().read(pathOf("a.png")))).as<Image>());
    // Each failure still calls back, with a single null. "../loaders/a.txt" leads to a file that
    // exists, but a path leaving the package is refused.
    for (const char* address : { "damaged.png", "missing.png", "missing.txt", "../loaders/a.txt", "" })
        EXPECT_EQ(load(nullptr, address), Value(nullptr)) << address;
    // "bytePic" wants the picture's bytes and not an address. An unknown type such as "film" never
    // calls back, so nobody should wait for it.
    EXPECT_EQ(load("bytePic", "a.png"), Value(nullptr));
    EXPECT_EQ(load("film", "a.png"), Value("nothing"));
}

TEST_F(Loaders, PassAValueAndCanBeCancelled)
{
    Text heard = "";
    const Function hear = [&](const Value& text, const Value& value) { heard += text.toText() + value.toText(); };
    // The extra value is handed to the callback after the loaded one, "{}" and then "!". The
    // second loader is destroyed before the step in which it would answer, so it adds nothing.
    make<MyLoader>("str", "a.json", hear, "!");
    make<MyLoader>("str", "a.json", hear)->destroyF();
    device.step();
    EXPECT_EQ(heard, "{}!");
}

TEST_F(Loaders, LoadListsInTheirOrder)
{
    // An entry is an address, null, or a list of an address and its type. Null keeps its place in
    // the results, so they can be matched by index.
    const Ref<List> addresses = list({ "a.png", nullptr, list({ "a.txt", "byte" }) });
    Ref<List> loaded;
    MyLoader::onLoadF([&](const Ref<List>& results) { loaded = results; }, addresses);
    device.step(4);
    ASSERT_TRUE(loaded);
    EXPECT_TRUE(loaded->at(0).as<Image>());
    EXPECT_EQ(loaded->at(1), Value(nullptr));
    EXPECT_TRUE(loaded->at(2).as<Bytes>());
    // The caller's own list is used up by the loading; pass a copy if it is needed later.
    EXPECT_EQ(addresses->length(), 0);
    // Without addresses the callback comes at once, with an empty list and before any step.
    MyLoader::onLoadF([&](const Ref<List>& results) { loaded = results; }, nullptr);
    EXPECT_EQ(loaded->length(), 0);
}

TEST_F(Loaders, RememberWhichFilesThereAre)
{
    EXPECT_TRUE(Tool_File::have文件("a.png"));
    EXPECT_FALSE(Tool_File::have文件("b.png"));
    EXPECT_FALSE(Tool_File::have文件("../loaders/a.png"));
    // The new file lies in the storage and not in the package. With false as the second argument
    // it isn't found, with true it is.
    device.files().write(device.files().storage() + "/b.png", "");
    EXPECT_FALSE(Tool_File::have文件("b.png", false, true));
    EXPECT_TRUE(Tool_File::have文件("b.png", true, true));
    EXPECT_TRUE(Tool_File::have文件("b.png"));
}

TEST_F(Loaders, ReadAndSaveWholeFiles)
{
    const Text path = device.files().storage() + "/new/a";
    // The folder "new" doesn't exist yet and is made on saving. A number is saved as its text.
    Tool_File::on保存文件(path, 12.5);
    EXPECT_EQ(Tool_File::onGetStringFromFile(path), "12.5");
    // With false, the file is read as a text behind its length in two bytes, high byte first. The
    // length 3 covers the three bytes of "金", and "rest" is ignored.
    Tool_File::on保存文件(path, make<Bytes>(std::string("\0\3金rest", 9)), Tool_File::Type保存_二进制);
    EXPECT_EQ(Tool_File::onGetStringFromFile(path, false), "金");
    EXPECT_THROW(Tool_File::on保存文件(path, "text", Tool_File::Type保存_二进制), Error);
    // The length says 3, but one byte follows, so reading throws instead of giving a shortened
    // text.
    Tool_File::on保存文件(path, make<Bytes>(std::string("\0\3a", 3)), Tool_File::Type保存_二进制);
    EXPECT_THROW(Tool_File::onGetStringFromFile(path, false), Error);
    EXPECT_THROW(Tool_File::onGetStringFromFile("/missing"), FileError);

    Value bytes;
    const Function keep = [&](const Value& value) { bytes = value; };
    // With false the callback runs before the call returns, so no step is needed, and a missing
    // file throws. Without it the answer comes in a later frame, and the missing file gives null.
    Tool_File::getByteArrayFromFile(path, keep, false);
    EXPECT_EQ(bytes.as<Bytes>()->length(), 3);
    Tool_File::getByteArrayFromFile("/missing", keep);
    device.step();
    EXPECT_EQ(bytes, Value(nullptr));
    EXPECT_THROW(Tool_File::getByteArrayFromFile("/missing", keep, false), FileError);
    Tool_File::getBitmapFromFile(pathOf("a.png"), keep);
    device.step();
    EXPECT_TRUE(bytes.as<Image>());
}

TEST_F(Loaders, LetThePlayerChoose)
{
    Value chosen;
    const Function keep = [&](const Value& value) { chosen = value; };
    device.chosenFile = pathOf("a.png");
    Tool_File::on选择文件(keep, "*.png,*.jpg", "/a");
    device.step();
    EXPECT_EQ(chosen, Value(*device.chosenFile));
    Tool_File::on选择图片(keep);
    // One step more than for a plain file: the chosen picture still has to be loaded.
    device.step(2);
    EXPECT_TRUE(chosen.as<Image>());
    // No chosen file stands for a player who cancels, which the callback hears as null.
    device.chosenFile = std::nullopt;
    Tool_File::on选择图片(keep);
    device.step();
    EXPECT_EQ(chosen, Value(nullptr));
}

TEST_F(Loaders, UnpackArchives)
{
    // a.txt, the folder b, b/c.txt and d.txt, which is empty.
    const std::optional<std::string> archive = Crypto::fromBase64(
        "UEsDBBQAAAAAAAAAIQBDvrfoAQAAAAEAAAAFAAAAYS50eHRhUEsDBBQAAAAAAAAAIQAAAAAAAAAAAAAAAAACAAAAYi9QSwMEFAAA"
        "AAAAAAAhACC2ChQEAAAABAAAAAcAAABiL2MudHh0cGFnZVBLAwQUAAAAAAAAACEAAAAAAAAAAAAAAAAABQAAAGQudHh0UEsBAhQD"
        "FAAAAAAAAAAhAEO+t+gBAAAAAQAAAAUAAAAAAAAAAAAAAIABAAAAAGEudHh0UEsBAhQDFAAAAAAAAAAhAAAAAAAAAAAAAAAAAAIA"
        "AAAAAAAAAAAAAIABJAAAAGIvUEsBAhQDFAAAAAAAAAAhACC2ChQEAAAABAAAAAcAAAAAAAAAAAAAAIABRAAAAGIvYy50eHRQSwEC"
        "FAMUAAAAAAAAACEAAAAAAAAAAAAAAAAABQAAAAAAAAAAAAAAgAFtAAAAZC50eHRQSwUGAAAAAAQABADLAAAAkAAAAAAA");
    ASSERT_TRUE(archive);
    const auto unpack = [&](std::string bytes, const char* folder) {
        const Ref<List> told = list();
        Tool_File::onZipF(make<Bytes>(std::move(bytes)), folder, [&](const Value& value) { told->add(value); });
        device.step(5);
        return told->join(" ");
    };
    // Progress is the share of the four entries done before each one, 0/4 to 3/4, and true marks
    // the end.
    EXPECT_EQ(unpack(*archive, "h5/pay/"), "0 0.25 0.5 0.75 true");
    const std::string page = device.files().storage() + "/h5/pay/b/c.txt";
    EXPECT_EQ(device.files().read(page), "page");
    EXPECT_EQ(unpack("no archive", "h5/pay"), "false");
    EXPECT_EQ(device.files().read(page), "page") << "a damaged archive takes nothing away";
    // A target outside the storage is refused, and so is an empty one, even though the archive is
    // whole.
    EXPECT_EQ(unpack(*archive, "../outside"), "false");
    EXPECT_EQ(unpack(*archive, ""), "false");
}
