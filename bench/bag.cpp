#include "Games/Models/PlayerMain.h"
#include "Games/Models/views/things/PackageModel.h"
#include "assets/MySourceManager.h"
#include "device/hand/hand_device.h"
#include "display/stage.h"
#include "object/console.h"
#include "object/statics.h"
#include "shell/Config.h"
#include "shell/MainManager.h"

#include <benchmark/benchmark.h>

namespace {

// The bag as a list, with so many things of all kinds. The libraries are loaded.
void openBag(benchmark::State& state)
{
    Console::onLine = [](std::string_view) {};
    HandDevice device;
    MainManager::getInstence()->init(Screen::current().classic);
    Config::NowGpu = make<GpuDisplay>(nullptr, Rectangle{ 0, 0, 1136, 640 }, 1136, 640);
    Config::NowGpu->start();
    Swf::init(Config::NowGpu->stage);
    bool isLoaded = false;
    const Ref<List> libraries = list();
    for (const char* library : { "SWF_Default", "SWF_IconWea", "SWF_IconArm", "SWF_IconItem", "SWF_IconMat" })
        libraries->add(list({ library, "swf" }));
    MySourceManager::getInstance()->addTexture(libraries, [&] { isLoaded = true; });
    while (!isLoaded)
        device.step();

    const Ref<PlayerMain> player = PlayerMain::getInstance();
    player->Info背包 = record({ { "页数", 1 }, { "容量", state.range(0) } });
    player->Dic_背包 = dictionary();
    const std::pair<const char*, const char*> kinds[]
        = { { "武器", "img_武器_剑1" }, { "防具", "img_防具_衣服1" }, { "道具", "" }, { "素材", "" } };
    for (int slot = 1; slot <= state.range(0); ++slot) {
        const auto& [kind, icon] = kinds[slot % 4];
        player->Dic_背包.set(slot,
            player->getObjByInfo(record({ { "类型", kind },
                { "内容",
                    record({ { "id", slot }, { "baseid", 1 }, { "数量", slot }, { "品质", slot % 5 + 1 },
                        { "图标", icon }, { "rid", slot % 3 } }) } })));
    }
    for (const auto _ : state)
        make<PackageModel>(MySourceManager::getInstance()->getSprFromSwf("SWF_Default", "spr_things_列表"))->destroyF();
    Statics::reset(Lifetime::Run); // The console, too, writes again.
}

} // namespace

BENCHMARK(openBag)->ArgName("things")->Arg(20)->Arg(300)->Unit(benchmark::kMillisecond);
