/*
 * Checks that LSOManager and MyLocalStorage keep values over restarts, damaged files, failing
 * reads and a full disk. Dropping the state of a run while the device and its files stay plays a
 * new start, so whatever is found afterwards came from the disk. The device can make reads or
 * writes fail for a while, and the tests then look for values lost or overwritten.
 */
#include "device/hand/hand_device.h"
#include "object/console.h"
#include "object/statics.h"
#include "shell/Config.h"
#include "shell/LSOManager.h"
#include "shell/MyLocalStorage.h"
#include "warnings.h"

#include <gtest/gtest.h>

namespace {

class LocalStore : public testing::Test {
protected:
    LocalStore()
    {
        Console::onLine = [this](std::string_view line) { console += line; };
    }
    ~LocalStore() override { Statics::reset(Lifetime::Run); }

    // Forgets what is held in memory; the next access has to read the files again.
    static void startAgain() { Statics::reset(Lifetime::Run); }
    std::string file() { return device.files().storage() + "/LSOM.data"; }

    HandDevice device;
    std::string console;
};

} // namespace

TEST_F(LocalStore, KeepsValuesOverAStart)
{
    EXPECT_TRUE(LSOManager::get("rolelist排序").isUndefined());
    // put gives back the value it replaces, which is undefined the first time.
    EXPECT_TRUE(LSOManager::put("rolelist排序", "等级").isUndefined());
    EXPECT_EQ(LSOManager::put("rolelist排序", "战力"), "等级");
    MyLocalStorage::setF("声音信息", record({ { "声音信息_音量", 0 } }));
    LSOManager::put("更新弹窗", 3);
    startAgain();
    EXPECT_EQ(LSOManager::get("rolelist排序"), "战力");
    EXPECT_EQ(MyLocalStorage::getF("声音信息")["声音信息_音量"], 0);
    EXPECT_TRUE(LSOManager::del("更新弹窗"));
    startAgain();
    EXPECT_FALSE(LSOManager::has("更新弹窗"));
}

TEST_F(LocalStore, StartsWithoutADamagedFileAndKeepsItAside)
{
    expectWarning("damaged and put aside");
    device.files().write(file(), "no values");
    EXPECT_FALSE(LSOManager::has("账号密码"));
    // The damaged file is kept under another name, so the new store can be written without
    // destroying what may still be rescued.
    EXPECT_EQ(device.files().read(file() + ".damaged"), "no values");
    LSOManager::put("账号密码", record({ { "账号", "hero" } }));
    startAgain();
    EXPECT_EQ(LSOManager::get("账号密码")["账号"], "hero");
}

TEST_F(LocalStore, LosesNothingWhenItCantBeReadOnce)
{
    expectWarning("Can't read");
    LSOManager::put("账号密码", record({ { "账号", "游客1" } }));
    LSOManager::setItem_Encrypted("账号密码", make<Bytes>("geheim"));
    startAgain();
    device.failReads("");
    EXPECT_TRUE(LSOManager::get("账号密码").isUndefined());
    // Tells a failed read from a value that was never stored, since get answers undefined to both.
    EXPECT_TRUE(LSOManager::isUnread());
    EXPECT_FALSE(LSOManager::getItem_Encrypted("账号密码"));
    device.failReads("", 0);
    // The store wasn't read in this run, so writing only what is in memory would wipe out the
    // account. The new value has to be merged with the file.
    LSOManager::put("更新弹窗", 3);
    // The second round reads what the first one left behind, and so proves that the merged state
    // is on the disk.
    for (int start = 0; start < 2; ++start) {
        EXPECT_EQ(LSOManager::get("账号密码")["账号"], "游客1");
        EXPECT_EQ(LSOManager::get("更新弹窗"), 3);
        EXPECT_EQ(LSOManager::getItem_Encrypted("账号密码")->data, "geheim");
        EXPECT_FALSE(LSOManager::isUnread());
        startAgain();
    }
}

TEST_F(LocalStore, LeavesAFileAloneThatCantBeReadForLong)
{
    expectWarning("Can't read");
    LSOManager::put("账号密码", record({ { "账号", "游客1" } }));
    LSOManager::put("rolelist排序", "等级");
    LSOManager::put("更新弹窗", 3);
    // The exact bytes, to prove that two runs which couldn't read the file didn't write to it
    // either.
    const auto stored = device.files().read(file());
    device.failReads("LSOM.data");
    for (int version = 4; version < 6; ++version) { // Two whole runs of the game
        startAgain();
        // The first run finds nothing. The second finds 4, kept apart from the file that can't be
        // read.
        EXPECT_EQ(LSOManager::get("更新弹窗"), version > 4 ? Value(version - 1) : undefined);
        LSOManager::put("更新弹窗", version);
        LSOManager::del("rolelist排序");
        EXPECT_FALSE(LSOManager::has("rolelist排序"));
        device.step(60 * 30);
    }
    device.failReads("", 0);
    EXPECT_EQ(device.files().read(file()), stored);
    startAgain();
    device.failReads("LSOM.data.changes"); // What has changed can't be read, either.
    // This change must not replace the earlier ones, which couldn't be read when it was made.
    LSOManager::put("声音", false);
    device.failReads("", 0);
    device.step(60 * 30);
    startAgain();
    EXPECT_EQ(LSOManager::get("声音"), false);
    for (int start = 0; start < 2; ++start) {
        EXPECT_EQ(LSOManager::get("账号密码")["账号"], "游客1");
        EXPECT_EQ(LSOManager::get("更新弹窗"), 5);
        // A deletion has to be remembered like a value; otherwise the old file would bring the key
        // back.
        EXPECT_FALSE(LSOManager::has("rolelist排序"));
        LSOManager::saveSO();
        // Once everything is merged, no file of changes is left beside the store.
        EXPECT_EQ(device.files().list(device.files().storage()), std::vector<std::string>{ "LSOM.data" });
        startAgain();
    }
}

TEST_F(LocalStore, GoesOnInMemoryOnAFullDisk)
{
    expectWarning("LSOManager.saveSo");
    LSOManager::put("更新弹窗", 1);
    device.fillDisk(true);
    LSOManager::put("更新弹窗", 2);
    EXPECT_EQ(LSOManager::get("更新弹窗"), 2);
    EXPECT_TRUE(console.starts_with("LSOManager.saveSo\n "));
    // Only memory knew the 2, so after a restart the last value that reached the disk is back.
    startAgain();
    EXPECT_EQ(LSOManager::get("更新弹窗"), 1);
}

TEST_F(LocalStore, WritesWhatFoundNoRoomAsSoonAsThereIsSome)
{
    expectWarning("LSOManager.saveSo");
    expectWarning("LSOManager.setItem_Encrypted");
    LSOManager::setItem_Encrypted("old", make<Bytes>("x"));
    device.fillDisk(true);
    // Three kinds of change are waiting here: a plain value, an encrypted one and a removal. Each
    // must be visible at once and reach the disk later.
    LSOManager::put("账号密码", record({ { "账号", "游客1" } }));
    LSOManager::setItem_Encrypted("账号密码", make<Bytes>("geheim"));
    LSOManager::setItem_Encrypted("old", nullptr);
    EXPECT_EQ(LSOManager::getItem_Encrypted("账号密码")->data, "geheim");
    EXPECT_FALSE(LSOManager::getItem_Encrypted("old"));
    // The first wait lets attempts fail while the disk is still full; they must not give up. After
    // the second wait everything is written, though no further put asked for it.
    device.step(11 * 30);
    device.fillDisk(false);
    device.step(11 * 30);
    startAgain();
    EXPECT_EQ(LSOManager::get("账号密码")["账号"], "游客1");
    EXPECT_EQ(LSOManager::getItem_Encrypted("账号密码")->data, "geheim");
    EXPECT_FALSE(LSOManager::getItem_Encrypted("old"));
}

TEST_F(LocalStore, KeepsAllInTheEncryptedStoreOnIOS)
{
    expectWarning("damaged and put aside");
    Config::MainDevice = "IOS";
    // A missing value is null here, while LSOManager::get gives undefined.
    EXPECT_EQ(MyLocalStorage::getF("fps控制"), nullptr);
    MyLocalStorage::setF("fps控制", list({ 1, "x" }));
    EXPECT_EQ(MyLocalStorage::getF("fps控制")[1], "x");
    EXPECT_FALSE(LSOManager::has("fps控制"));

    // Damaged bytes are moved to a key ending in ".damaged", as the plain store does with its
    // file.
    LSOManager::setItem_Encrypted("fps控制", make<Bytes>("no values"));
    EXPECT_EQ(MyLocalStorage::getF("fps控制"), nullptr);
    EXPECT_EQ(LSOManager::getItem_Encrypted("fps控制.damaged")->data, "no values");
}
