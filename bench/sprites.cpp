#include "device/hand/hand_device.h"
#include "display/stage.h"
#include "engine/assets/QAssetManager.h"
#include "engine/sprites/QGameSprite.h"
#include "object/json.h"
#include "object/statics.h"
#include "shell/Config.h"
#include "shell/MainManager.h"

#include <benchmark/benchmark.h>

// Twenty fighters of two camps stand close together, and all of them strike. What is drawn is not counted.
static void fightInTheWorld(benchmark::State& state)
{
    HandDevice device;
    MainManager::getInstence()->init(Screen::current().classic);
    Config::NowGpu = make<GpuDisplay>(nullptr, Rectangle{ 0, 0, 1136, 640 }, 1136, 640);
    Config::NowGpu->start();
    const Ref<QAssetManager> loader = QAssetManager::getInstance();
    const Text names[] = { "Fighter1", "Fighter2", "Fighter3" };
    for (const Text& name : names)
        loader->addLoad(name + ".qmc", name, nullptr, nullptr, nullptr, "/assets");
    loader->loadStart();
    while (loader->getLibObj("Fighter3").isAbsent())
        device.step();

    const Ref<QWorld> world = make<QWorld>(
        parseJson(R"({"mcObjs":{"root":{"screenW":2600,"screenH":640,"floor":440,"floorHeight":120}}})"));
    Config::NowGpu->stage->addChild(world);
    for (int index = 0; index < 20; ++index) {
        const Ref<QGameSprite> fighter = make<QGameSprite>(names[index % 3]);
        fighter->group = index % 2 ? "left" : "right";
        fighter->isCheckWorldBorder = true;
        fighter->x(300 + 40 * index);
        world->addPerson(fighter);
        if (index % 2)
            fighter->turnLeft();
        fighter->gotoAndPlayLabel(index % 4 < 2 ? "轻拳" : "重拳");
    }
    device.step(10);
    for (const auto _ : state)
        device.step();
    world->dispose();
    Statics::reset(Lifetime::Run);
}

BENCHMARK(fightInTheWorld)->Unit(benchmark::kMicrosecond);
