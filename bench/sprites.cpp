#include "device/hand/hand_device.h"
#include "display/stage.h"
#include "engine/assets/QAssetManager.h"
#include "engine/sprites/ai/QAI.h"
#include "object/json.h"
#include "object/statics.h"
#include "shell/Config.h"
#include "shell/MainManager.h"

#include <benchmark/benchmark.h>

// Twenty fighters of four groups fight, led by the AI, and none of them ever falls. What is drawn is not counted.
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
    loader->addLoad("sounds.qmc", "other");
    loader->addLoad("effect.qmc", "other");
    loader->loadStart();
    while (loader->getLibObj("effect").isAbsent())
        device.step();

    const Ref<QWorld> world = make<QWorld>(
        parseJson(R"({"mcObjs":{"root":{"screenW":2600,"screenH":640,"floor":440,"floorHeight":120}}})"));
    Config::NowGpu->stage->addChild(world);
    for (int index = 0; index < 20; ++index) {
        const Ref<BasicPerson> fighter = make<BasicPerson>(names[index % 3]);
        fighter->isCheckWorldBorder = true;
        world->addPerson(fighter, 1 + index % 2);
        fighter->x(300 + 60 * index);
        fighter->fightData(record({ { "group", std::string(1, "abcd"[index % 4]) }, { "hp", 1e9 }, { "cd", 400 },
            { "action", "轻拳|重拳|前重" }, { "actionCD", "0|1500|3000" } }));
        fighter->getAi()->start();
    }
    device.step(100);
    for (const auto _ : state)
        device.step();
    world->dispose();
    Statics::reset(Lifetime::Run);
}

BENCHMARK(fightInTheWorld)->Unit(benchmark::kMicrosecond);
