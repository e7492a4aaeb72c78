#include "Games/Fuben/Map/MAP_Role.h"
#include "Games/Fuben/ViewClass_Fuben.h"
#include "Games/Models/PlayerMain.h"
#include "device/device.h"
#include "drive/drive.h"
#include "shell/MainManager.h"

#include <benchmark/benchmark.h>

#include <sstream>

namespace {

constexpr int size = 100;

// Lanes across the whole map, each open at one end: the way from the first to the last is as long as ways get. Trees
// and grass stand about, and a band of monsters waits in each lane.
Value lanes()
{
    const Ref<List> grounds = list(), things = list();
    const Ref<Map> events = record();
    for (int row = 0; row < size; ++row) {
        const Ref<List> groundRow = list(), thingRow = list();
        for (int column = 0; column < size; ++column) {
            const int gap = row / 2 % 2 ? 1 : size - 2;
            const bool isWall = row % 2 == 0 && column != gap;
            groundRow->add("G1");
            thingRow->add(isWall ? Value("I1") : column % 3 == 0 ? Value("I2") : Value(nullptr));
        }
        grounds->add(groundRow);
        things->add(thingRow);
    }
    const auto tile = [](const char* url, const char* key, bool value) {
        return record({ { "swf", "Dungeon1" }, { "url", url }, { key, value } });
    };
    return record({ { "w0", 80 }, { "h0", 80 }, { "入口", "49:50" }, { "地面", grounds }, { "物品", things },
        { "地面资源", record({ { "G1", tile("img_地_1", "通行", true) } }) },
        { "物品资源", record({ { "I1", tile("img_石_1", "阻挡", true) }, { "I2", tile("img_草_2", "阻挡", false) } }) },
        { "地面属性", record() }, { "物品属性", record({ { "底层", false } }) }, { "事件", events } });
}

class InDungeon {
public:
    InDungeon() : m_drive({}, m_output)
    {
        std::istringstream lines("server begin 1502\nstart\nwait node btn_登录 15\nstep 100\ntap btn_游客登录\n"
                                 "wait event 大厅_进入 15\nstep 60\n"
                                 "eval Controller_Main.instance.dicView.get(\"大厅\").destroyF()");
        m_drive.run(lines);
        PlayerMain::getInstance()->Dic_SD.set("副本地图", dictionary({ { 9999, lanes() } }));
        MainManager::getInstence()->MEM->dispatchF("Fuben_进入", record({ { "ID", 9999 } }));
        std::istringstream more("wait node btn_回城 30\nstep 30");
        m_drive.run(more);
    }
    ViewClass_Fuben& screen() { return *ViewClass_Fuben::instance; }
    void frame() { m_drive.hand().step(); }

private:
    std::ostringstream m_output;
    Drive m_drive;
};

// A frame of the whole game while the party walks.
void walk(benchmark::State& state)
{
    InDungeon dungeon;
    dungeon.screen().onTap({ 99, 50 });
    for (const auto _ : state)
        dungeon.frame();
    state.SetLabel(Square{ dungeon.screen().RoleMain->row, dungeon.screen().RoleMain->col }.key().string());
}

void drawDungeon(benchmark::State& state)
{
    InDungeon dungeon;
    for (const auto _ : state)
        Screen::current().draw();
}

void searchLongestWay(benchmark::State& state)
{
    InDungeon dungeon;
    for (const auto _ : state) {
        dungeon.screen().onTap({ 99, 50 });
        benchmark::DoNotOptimize(dungeon.screen().RoleMain->Arr_automove->length());
    }
}

} // namespace

BENCHMARK(walk)->Unit(benchmark::kMicrosecond)->Iterations(600);
BENCHMARK(drawDungeon)->Unit(benchmark::kMicrosecond)->Iterations(100);
BENCHMARK(searchLongestWay)->Unit(benchmark::kMicrosecond)->Iterations(100);
