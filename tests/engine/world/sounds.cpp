// Sounds that come from places. A second of each is in their library.

#include "device/hearing.h"
#include "device/temporary_folder.h"
#include "engine/assets/QAssetManager.h"
#include "engine/base/Util.h"
#include "engine/world/roadside.h"
#include "object/bytes.h"
#include "object/console.h"
#include "object/serial.h"

#include <fstream>

struct Sounds : private TemporaryFolder, Roadside {
    Sounds()
        : Roadside(R"({"root":{"screenW":4000,"screenH":1280,"floor":880,"floorHeight":240,"property":{"dfs":"earth"}},
            "fire":{"totalFrame":1,"frameTime":33,"layers":[],"aroundSound":{"0":[
                {"name":"fire","x":0,"y":0,"r1":200,"r2":600,"num":0}]}},
            "drum":{"totalFrame":1,"frameTime":33,"layers":[],"aroundSound":{"0":[{"name":"drum","r1":200,"r2":600}]}},
            "bell":{"totalFrame":1,"frameTime":33,"layers":[],"aroundSound":{"0":[
                {"name":"bell","x":0,"y":0,"r1":200,"r2":600,"num":2,"iap":false,"volume":0.5}]}}})",
            { .package = path })
    {
        std::ofstream(path + "/sounds.qmc", std::ios::binary) << serialize(record({ { "fileName", "sounds" },
            { "sObj",
                record({ { "fire", make<Bytes>(wave()) }, { "bell", make<Bytes>(wave(8192, 8192)) },
                    { "drum", make<Bytes>("torn") } }) } }));
        const auto loader = QAssetManager::getInstance();
        loader->addLoadPath("/sounds.qmc");
        loader->loadStart();
        show();
        for (int frame = 0; frame < 100 && loader->getLibObj("sounds").isAbsent(); ++frame)
            device.step(1);
        listener = walker(1000);
        listener->follow(1);
        device.step(3);
    }
    Ref<QMovieClip> put(const char* name, double x) // Half as large as in its library
    {
        const auto clip = make<QMovieClip>(library, name, 0.5);
        clip->x(x);
        clip->y(listener->y());
        world->floorSp->addChild(clip);
        clip->isAutoStop = false;
        clip->play();
        return clip;
    }

    Ref<Bystander> listener;
};

TEST_F(Sounds, AreLouderNearbyAndOnTheirSide)
{
    struct Case {
        double distance;
        double near, far;
    };
    const auto fire = put("fire", 1000);
    for (const auto& [distance, near, far] : std::initializer_list<Case>{
             { 50, 1, 0.75 * (1 - 50.0 / 300) }, { 200, 0.5, 0.25 }, { 299, 0.005, 0.0025 }, { 300, 0, 0 } })
        for (const int side : { 1, -1 }) {
            fire->x(1000 + side * distance);
            device.step(3);
            const auto [left, right] = hear(device);
            const double both = 0.5 + 0.25; // What the two sides of the sound have together.
            EXPECT_NEAR(side > 0 ? right : left, near * both, 0.02) << distance;
            EXPECT_NEAR(side > 0 ? left : right, far * both, 0.02) << distance;
        }
    fire->removeFromParent();
    device.step(6);
    EXPECT_EQ(hear(device), (std::pair<double, double>{}));
}

TEST_F(Sounds, GoOnUnheardAndEnd)
{
    const auto bell = put("bell", 1000);
    const auto isHeard = [&] { return hear(device).first > 0.05; };
    device.step(9);
    EXPECT_NEAR(hear(device).first, 0.125, 0.01);
    bell->x(3000);
    device.step(5);
    EXPECT_FALSE(isHeard());
    device.step(20);
    bell->x(1000);
    device.step(3);
    EXPECT_TRUE(isHeard()) << "it rings for the second time";
    device.step(75);
    EXPECT_FALSE(isHeard()) << "and not for each frame in which it stands there";

    const auto late = put("bell", 3000);
    device.step(90);
    late->x(1000);
    device.step(3);
    EXPECT_FALSE(isHeard()) << "it has rung while nobody was there";
}

TEST_F(Sounds, ThatNobodyCanReadAreTriedOnce)
{
    int told = 0;
    Console::onWarning = [&](std::string_view) { ++told; };
    put("drum", 1000);
    device.step(5);
    const int first = told;
    EXPECT_GT(first, 0);
    device.step(5);
    EXPECT_EQ(told, first);
}

TEST_F(Sounds, OfTwoClipsOfOneSymbolAreBothHeard)
{
    put("fire", 1250);
    device.step(5);
    const double one = hear(device).second;
    put("fire", 1250);
    device.step(5);
    EXPECT_NEAR(hear(device).second, 2 * one, 0.02);
    world->removeFromParent();
    device.step(6);
    hear(device);
    EXPECT_LT(hear(device).second, 0.01) << "nobody hears what he does not see";
    show();
    device.step(5);
    EXPECT_GT(hear(device).second, one);
    world->dispose();
    device.step(6);
    EXPECT_LT(hear(device).second, 0.01);
    EXPECT_FALSE(Util::addAroundSound);
}
