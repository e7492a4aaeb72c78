#include "display/asset_store.h"

#include "device/hand/hand_device.h"
#include "device/temporary_folder.h"

#include <gtest/gtest.h>

TEST(AssetStore, LoadsOneQueueBesideAnother)
{
    const TemporaryFolder package;
    HandDevice device(HandDevice::Options{ .package = package.path });
    const std::string picture = make<Bitmap>(20, 10, 0xFF123456)->toPng();
    device.files().write(package.path + "/a/one.png", picture);
    device.files().write(package.path + "/two.png", picture);
    device.files().write(package.path + "/two.xml",
        R"(<TextureAtlas><SubTexture name="part" x="2" width="5" height="5"/></TextureAtlas>)");
    device.files().write(package.path + "/torn.png", picture.substr(0, 50));
    device.files().write(package.path + "/data.bytes", "data");

    const Ref<AssetStore> store = make<AssetStore>();
    std::string heard;
    const auto load = [&](std::initializer_list<const char*> paths, const std::string& name) {
        for (const char* path : paths)
            store->enqueue(path);
        store->loadQueue([&heard, name] { heard += name + " "; }, nullptr,
            [&](const Text& error) { heard += error.string().substr(0, error.string().find(':')) + "! "; });
    };
    load({ "a/one.png", "torn.png", "missing", "../outside" }, "first");
    load({ "two.xml", "two.png", "data.bytes" }, "second");
    load({}, "nothing");
    EXPECT_EQ(heard, "");
    device.step(3);
    EXPECT_EQ(heard, "torn.png! missing! ../outside! nothing first second ");
    EXPECT_EQ(store->getTexture("one")->width(), 20);
    EXPECT_EQ(store->getTexture("part")->width(), 5);
    EXPECT_EQ(store->getByteArray("data")->data, "data");

    load({ "a/one.png" }, "purged");
    store->purge();
    load({ "data.bytes" }, "later");
    heard.clear();
    device.step(3);
    EXPECT_EQ(heard, "later ");
    EXPECT_FALSE(store->getTexture("one"));
}
