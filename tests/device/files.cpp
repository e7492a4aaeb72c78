#include "device/hand/hand_device.h"
#include "device/zipped.h"
#include "temporary_folder.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <sys/stat.h>

TEST(Files, KeepNamesFromOutsideInside)
{
    const std::pair<const char*, const char*> cases[] = { { "a.txt", "/d/a.txt" }, { "金/a.txt", "/d/金/a.txt" },
        { "./a//b/", "/d/a/b" }, { "..a", "/d/..a" }, { "../a", nullptr }, { "a/../../b", nullptr },
        { "a/..", nullptr }, { "/etc/passwd", nullptr }, { "..\\a", nullptr }, { "", nullptr }, { ".", nullptr } };
    for (const auto& [name, path] : cases)
        EXPECT_EQ(Files::inside("/d", name), path ? std::optional<std::string>(path) : std::nullopt) << name;
    EXPECT_FALSE(Files::inside("/d", std::string_view("a\0b", 3)));
}

TEST(Files, AreReplacedWholeOrNotAtAll)
{
    HandDevice device;
    Files& files = device.files();
    const std::string path = files.storage() + "/new/folder/金.txt";
    EXPECT_FALSE(files.read(path));
    files.write(path, std::string_view("a\0b", 3));
    EXPECT_EQ(files.read(path), std::string("a\0b", 3));

    device.fillDisk(true);
    try {
        files.write(path, "other");
        ADD_FAILURE();
    } catch (const FileError& error) {
        EXPECT_TRUE(error.isDiskFull);
    }
    device.fillDisk(false);
    EXPECT_EQ(files.read(path)->size(), 3);

    EXPECT_THROW(files.write(path + "/below", ""), FileError) << "a file is no folder";
    EXPECT_FALSE(files.read(files.storage() + "/new")) << "a folder has no bytes";
    EXPECT_EQ(files.list(files.storage() + "/new/folder"), std::vector<std::string>{ "金.txt" });

    files.write(files.storage() + "/a", "moved");
    files.move(files.storage() + "/a", path);
    EXPECT_EQ(files.read(path), "moved");
    EXPECT_THROW(files.move(files.storage() + "/a", path), FileError);
    files.remove(files.storage() + "/new");
    files.remove(files.storage() + "/new");
    EXPECT_TRUE(files.list(files.storage()).empty());
}

TEST(Files, AreNotTakenForAbsentWhileTheyCantBeRead)
{
    HandDevice device;
    Files& files = device.files();
    const std::string path = files.storage() + "/a";
    EXPECT_FALSE(files.readIfThere(path));
    files.write(path, "old");
    device.failReads("/a", 1);
    EXPECT_THROW(files.readIfThere(path), FileError);
    EXPECT_EQ(files.readIfThere(path), "old");
}

TEST(Files, WorkInTheBackgroundInOrder)
{
    HandDevice device;
    Files& files = device.files();
    const std::string path = files.storage() + "/large";
    std::string calls;
    files.writeLater(path, std::string(5'000'000, 'x'), [&](const auto& error) { calls += error ? "?" : "w"; });
    files.readLater(path, [&](const auto& bytes) {
        calls += bytes && bytes->size() == 5'000'000 ? "r" : "?";
        files.readLater(path, [&](const auto& again) { calls += again == "short" ? "s" : "?"; });
    });
    files.readLater(path + "/missing", [&](const auto& bytes) { calls += bytes ? "?" : "m"; });
    device.onFrame = [&] { calls += "-"; };
    files.write(path, "short"); // The write comes after what was asked for earlier.
    EXPECT_EQ(files.read(path), "short");
    EXPECT_EQ(calls, "") << "callbacks come with a frame";
    device.step(2);
    EXPECT_EQ(calls, "wrm-s-");

    device.fillDisk(true);
    bool isDiskFull = false;
    files.writeLater(path, "lost", [&](const auto& error) { isDiskFull = error && error->isDiskFull; });
    device.step();
    EXPECT_TRUE(isDiskFull);
    EXPECT_EQ(files.read(path), "short");
}

TEST(Files, AreUnpackedTogetherOrNotAtAll)
{
    HandDevice device;
    Files& files = device.files();
    const std::string folder = files.storage() + "/h5/页";
    std::string seen;
    const auto unpack = [&](std::string archive) {
        seen.clear();
        files.unpackLater(
            std::move(archive), folder, [&](double share) { seen += std::to_string(share).substr(0, 4) + " "; },
            [&](const auto& error) { seen += !error          ? "done"
                                         : error->isDiskFull ? "full"
                                                             : "failed"; });
        EXPECT_EQ(seen, "") << "callbacks come with a frame";
        device.step();
        return seen;
    };
    const std::string first = zipped(
        { { "index.html", "old" }, { "img/", "" }, { "img/金.png", std::string(5000, 'x') }, { "empty", "" } });
    EXPECT_EQ(unpack(first), "0.00 0.25 0.50 0.75 done");
    EXPECT_EQ(files.list(folder), std::vector<std::string>({ "empty", "img", "index.html" }));
    EXPECT_EQ(files.read(folder + "/img/金.png"), std::string(5000, 'x'));

    std::string damaged = zipped({ { "index.html", "new" }, { "other", "text" } });
    damaged[damaged.find("text")] = 'T';
    const std::string failing[] = {
        damaged,
        first.substr(0, first.size() / 2),
        "no archive",
        "",
        zipped({ { "index.html", "new" }, { "../outside", "" } }),
        zipped({ { "index.html", "new" }, { "/tmp/outside", "" } }),
        zipped({ { "index.html", "new" }, { "..\\outside", "" } }),
        zipped({ { "index.html", "new" }, { "index.html/below", "" } }),
    };
    for (const std::string& archive : failing)
        EXPECT_EQ(unpack(archive), "failed") << archive;
    device.fillDisk(true);
    EXPECT_EQ(unpack(first), "full");
    device.fillDisk(false);
    EXPECT_EQ(files.read(folder + "/index.html"), "old");
    EXPECT_EQ(files.list(files.storage() + "/h5"), std::vector<std::string>{ "页" }) << "nothing lies beside it";

    files.write(folder + ".part/left", "by a run that was ended");
    EXPECT_EQ(unpack(zipped({ { "index.html", "new" } })), "0.00 done");
    EXPECT_EQ(files.read(folder + "/index.html"), "new");
    EXPECT_EQ(files.list(folder), std::vector<std::string>({ "empty", "img", "index.html" })) << "what it lacks stays";
    EXPECT_EQ(files.read(folder + "/img/金.png"), std::string(5000, 'x'));
}

TEST(Files, StayWhenTheStorageIsGiven)
{
    const TemporaryFolder place;
    const std::string& folder = place.path;
    std::string temporary;
    {
        HandDevice device(HandDevice::Options{ .storage = folder });
        device.files().writeLater(device.files().storage() + "/a", "kept", [](const auto&) {});
    }
    {
        HandDevice device;
        temporary = device.files().storage();
        EXPECT_EQ(device.files().read(folder + "/a"), "kept") << "what was begun is finished";
    }
    EXPECT_FALSE(std::filesystem::exists(temporary));
}

TEST(Secrets, AreEncryptedAndLastAcrossRuns)
{
    const TemporaryFolder place;
    const std::string& folder = place.path;
    const HandDevice::Options options{ .storage = folder };
    {
        HandDevice device(options);
        EXPECT_FALSE(device.secret("账号密码"));
        device.secret("账号密码", "open sesame");
        device.secret("other", "");
    }
    HandDevice device(options);
    Files& files = device.files();
    EXPECT_EQ(device.secret("账号密码"), "open sesame");
    EXPECT_EQ(device.secret("other"), "");
    struct stat key;
    ASSERT_EQ(::stat((folder + "/secrets/key").c_str(), &key), 0);
    EXPECT_EQ(key.st_mode & 0777, 0600);

    std::string largest = folder + "/secrets/key";
    for (const std::string& name : files.list(folder + "/secrets"))
        if (const std::string path = folder + "/secrets/" + name;
            files.read(path)->size() > files.read(largest)->size())
            largest = path;
    std::string bytes = *files.read(largest);
    EXPECT_EQ(bytes.find("sesame"), bytes.npos);
    bytes.back() ^= 1;
    files.write(largest, bytes);
    EXPECT_FALSE(device.secret("账号密码")) << "a damaged one is no secret any more";

    device.secret("账号密码", "new");
    EXPECT_EQ(device.secret("账号密码"), "new");
    device.secret("账号密码", std::nullopt);
    EXPECT_FALSE(device.secret("账号密码"));
}

TEST(Secrets, OutliveAKeyThatCantBeRead)
{
    HandDevice device;
    device.secret("old", "open sesame");
    device.failReads("/key");
    EXPECT_THROW(device.secret("old"), FileError);
    EXPECT_FALSE(device.secret("missing"));
    for (const char* name : { "new", "newer" }) // Both at once, as a login does.
        device.secret(name, "rot");
    EXPECT_EQ(device.secret("new"), "rot") << "another key serves meanwhile";
    device.failReads("/key", 0);
    device.secret("newest", "gelb");
    for (const auto& [name, secret] :
        { std::pair{ "old", "open sesame" }, { "new", "rot" }, { "newer", "rot" }, { "newest", "gelb" } })
        EXPECT_EQ(device.secret(name), secret) << name;
}
