#include "assets/MySourceManager.h"
#include "device/hand/hand_device.h"
#include "display/stage.h"
#include "object/statics.h"
#include "shell/Config.h"
#include "shell/MainManager.h"
#include "ui/MyView/MyMC.h"
#include "ui/MyView/MyQMovieClip.h"

#include <benchmark/benchmark.h>

namespace {

struct Scene {
    Scene()
    {
        Config::VerMain = 5.1;
        Config::playSpeedTrue = 30;
        MainManager::getInstence()->init(Screen::current().classic);
        Config::NowGpu = make<GpuDisplay>(nullptr, Rectangle{ 0, 0, 1136, 640 }, 1136, 640);
        Config::NowGpu->start();
        Swf::init(Config::NowGpu->stage);
    }
    ~Scene() { Statics::reset(Lifetime::Run); }

    // Gives the longest frame meanwhile.
    double load(const Ref<List>& entries)
    {
        bool isDone = false;
        double longest = 0;
        MySourceManager::getInstance()->addTexture(entries, [&] { isDone = true; });
        while (!isDone) {
            const double start = Device::stopwatch();
            device.step();
            longest = std::max(longest, Device::stopwatch() - start);
        }
        return longest;
    }

    HandDevice device;
};

} // namespace

// What a full fight shows: fourteen figures strike, and twenty effects play.
static void fightOnTheScreen(benchmark::State& state)
{
    Scene scene;
    const char* const roles[]
        = { "811", "821", "831", "841", "859", "871", "911", "1003", "1010", "1030", "1050", "1070", "1101", "1141" };
    const Ref<List> libraries = list({ list({ "Role87_Skill", "swf" }) });
    for (const char* role : roles)
        libraries->add(list({ Text("Role") + role, "qmc" }));
    scene.load(libraries);
    std::vector<Ref<MyMC>> players;
    const auto show = [&](const Ref<SwfSprite>& clip) {
        const Ref<MyMC> player = make<MyMC>(clip);
        player->loop(true);
        player->x(60.0 * static_cast<double>(players.size() % 17) + 60);
        player->y(400);
        Config::NowGpu->stage->addChild(player);
        players.push_back(player);
    };
    const Ref<MySourceManager> manager = MySourceManager::getInstance();
    for (const char* role : roles) {
        show(manager->getMcFromSwf(Text("Role") + role, "figure"));
        static_cast<MyQMovieClip*>(players.back()->MC.get())->gotoAndStopLable("skill1001");
    }
    for (int effect = 0; effect < 20; ++effect)
        show(manager->getMcFromSwf("Role87_Skill", effect % 2 ? "mc_skill7005火焰风暴" : "mc_skill7004狂雷"));
    Painter painter;
    for (const auto _ : state) {
        for (const Ref<MyMC>& player : players)
            player->enterPlayF();
        painter.start({ 0, 0, 1136, 640 });
        Config::NowGpu->stage->render(painter, {});
    }
    state.counters["calls"] = painter.drawCalls();
}

static void longestFrameWhileAFigureLoads(benchmark::State& state)
{
    Scene scene;
    const Value name = "Role815";
    for (const auto _ : state) {
        state.SetIterationTime(scene.load(list({ list({ name, "qmc" }) })) / 1000);
        MySourceManager::getInstance()->removeTexture(name.text());
    }
}

BENCHMARK(fightOnTheScreen)->Unit(benchmark::kMicrosecond);
BENCHMARK(longestFrameWhileAFigureLoads)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(20);
