#include "Games/Fights/anybody.h"
#include "device/hand/hand_device.h"
#include "display/stage.h"
#include "object/statics.h"
#include "shell/MainManager.h"

#include <benchmark/benchmark.h>

// Some ten fighters with seven skills and ten buffs each, from the record to the result.
static void fightInTheDark(benchmark::State& state)
{
    const HandDevice device;
    MainManager::getInstence()->init(Screen::current().classic);
    int seed = 0;
    for (const auto _ : state) {
        const Ref<Fight> fight = anyFight(seed++);
        fight->start();
        fight->run();
        fight->destroyF();
    }
    Statics::reset(Lifetime::Run);
}

BENCHMARK(fightInTheDark)->Unit(benchmark::kMillisecond)->Iterations(1000);
