#include "assets/MySourceManager.h"
#include "device/hand/hand_device.h"
#include "display/stage.h"
#include "engine/world/QWorld.h"
#include "engine/world/effects/AnimationParticleLogic.h"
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

    // Gives the seconds of the longest frame meanwhile, without those in which it waits for other threads.
    double load(const Ref<List>& entries)
    {
        const auto now = [] {
            timespec time{};
            clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
            return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
        };
        bool isDone = false;
        double longest = 0;
        MySourceManager::getInstance()->addTexture(entries, [&] { isDone = true; });
        while (!isDone) {
            const double start = now();
            device.step();
            longest = std::max(longest, now() - start);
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
        auto* figure = static_cast<MyQMovieClip*>(players.back()->MC.get());
        for (const Value label : *figure->qGameMc->getLabels().to<Ref<List>>())
            if (label["label"].text().startsWith("skill")) {
                figure->gotoAndStopLable(label["label"].text());
                break;
            }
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

// The engine's world on a busy evening: lamps that shine through the dark, twenty who walk, and two hundred particles.
static void worldOnTheScreen(benchmark::State& state)
{
    Scene scene;
    scene.load(list({ list({ "World", "qmc" }), list({ "Fighter1", "qmc" }) }));
    const Ref<QWorld> world = make<QWorld>("World");
    Config::NowGpu->stage->addChild(world);
    world->lightType(3);
    for (int index = 0; index < 20; ++index) {
        const Ref<QGameMovieClip> walker = make<QGameMovieClip>("Fighter1");
        walker->x(200 + 50 * index);
        walker->y(500);
        walker->gotoAndPlayLabel("走");
        world->mosterSp->addChild(walker);
    }
    world->mosterSp->addChild(make<AnimationParticleLogic>(
        record({ { "oi", "萤火虫" }, { "w", 1136 }, { "h", 400 }, { "pnum", 200 }, { "yminp", -1 }, { "ia", true } }),
        world->libObj));
    scene.device.step(30);
    Painter painter;
    const bool moves = state.range(0);
    for (const auto _ : state) {
        if (moves)
            world->moveTo(state.iterations() % 2000);
        scene.device.step();
        painter.start({ 0, 0, 1136, 640 });
        Config::NowGpu->stage->render(painter, {});
    }
    state.counters["calls"] = painter.drawCalls();
}

static void longestFrameWhileAFigureLoads(benchmark::State& state)
{
    Scene scene;
    const Value name = "Role1030"; // The largest.
    for (const auto _ : state) {
        state.SetIterationTime(scene.load(list({ list({ name, "qmc" }) })));
        MySourceManager::getInstance()->removeTexture(name.text());
    }
}

BENCHMARK(fightOnTheScreen)->Unit(benchmark::kMicrosecond);
BENCHMARK(worldOnTheScreen)->Arg(false)->Arg(true)->Unit(benchmark::kMicrosecond);
BENCHMARK(longestFrameWhileAFigureLoads)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(20);
