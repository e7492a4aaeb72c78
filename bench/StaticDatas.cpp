#include "StaticDatas/SData_Buff.h"
#include "StaticDatas/SData_Skills.h"

#include <benchmark/benchmark.h>

template <class T>
static void buildTable(benchmark::State& state)
{
    for (const auto _ : state)
        benchmark::DoNotOptimize(tables::builtIn(classOf<T>().name));
}

static void findRow(benchmark::State& state)
{
    const Value id = 130201;
    for (const auto _ : state)
        benchmark::DoNotOptimize(SData_Buff::getInstance()->Dic[id]);
}

BENCHMARK(buildTable<SData_Buff>)->Unit(benchmark::kMicrosecond);
BENCHMARK(buildTable<SData_Skills>)->Unit(benchmark::kMicrosecond);
BENCHMARK(findRow);
