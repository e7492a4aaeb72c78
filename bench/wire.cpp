#include "object/map.h"
#include "wire/tagged_values.h"

#include <benchmark/benchmark.h>

namespace {

// A table as the server pushes it: 3000 rows of 10 entries.
Value table()
{
    const Ref<Map> rows = dictionary();
    for (int id = 1; id <= 3000; ++id) {
        const Ref<Map> row = dictionary({ { "名字", "长剑" + std::to_string(id) }, { "说明", "一把普通的剑" },
            { "价格", 100 * id }, { "攻击", 0.5 * id }, { "可出售", true }, { "套装", nullptr } });
        for (const char* name : { "等级", "品质", "图标", "数量" })
            row->set(name, id % 50);
        rows->set(id, row);
    }
    return rows;
}

void writeTable(benchmark::State& state)
{
    const Value rows = table();
    for (const auto _ : state) {
        std::string bytes;
        appendTagged(bytes, rows);
        benchmark::DoNotOptimize(bytes);
    }
}

void readTable(benchmark::State& state)
{
    std::string bytes;
    appendTagged(bytes, table());
    for (const auto _ : state)
        benchmark::DoNotOptimize(TaggedReader(bytes).next());
}

} // namespace

BENCHMARK(writeTable)->Unit(benchmark::kMillisecond);
BENCHMARK(readTable)->Unit(benchmark::kMillisecond);
