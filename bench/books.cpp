#include "device/hand/hand_device.h"
#include "display/stage.h"
#include "engine/book/QFlipBookMoviClip.h"
#include "engine/panels/HtmlPage.h"
#include "object/console.h"
#include "object/statics.h"
#include "shell/Config.h"
#include "shell/MainManager.h"

#include <benchmark/benchmark.h>

namespace {

struct Display {
    Display()
    {
        Console::onLine = [](std::string_view) {};
        MainManager::getInstence()->init(Screen::current().classic);
        Config::NowGpu = make<GpuDisplay>(nullptr, Rectangle{ 0, 0, 1136, 640 }, 1136, 640);
        Config::NowGpu->start();
    }
    ~Display() { Statics::reset(Lifetime::Run); }

    HandDevice device;
};

} // namespace

// A frame of an open book that rests (0) or turns (1).
static void book(benchmark::State& state)
{
    Display display;
    const Ref<List> faces = list();
    for (int index = 0; index < 20; ++index)
        faces->add(make<Image>(Texture::fromColor(300, 420)));
    const Ref<QFlipBookMoviClip> book = make<QFlipBookMoviClip>(faces);
    Config::NowGpu->stage->addChild(book);
    if (state.range(0)) {
        book->next();
        display.device.step(4);
    }
    Painter painter;
    for (const auto _ : state) {
        book->advanceTime(0.033);
        painter.start({ 0, 0, 1136, 640 });
        Config::NowGpu->stage->render(painter, {});
    }
    state.counters["calls"] = painter.drawCalls();
}

// A tale of so many letters is cut into pages.
static void cutIntoPages(benchmark::State& state)
{
    Display display;
    std::string tale;
    for (int letters = 0; letters < state.range(0); letters += 20)
        tale += "<text>从前有一座灯塔，立在<b>湖心的石山</b>上。</text>";
    for (const auto _ : state)
        benchmark::DoNotOptimize(make<HtmlPage>()->getTextFieldPageArr(tale, 300, 400, 20));
}

BENCHMARK(book)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);
BENCHMARK(cutIntoPages)->Arg(200)->Arg(10000)->Unit(benchmark::kMicrosecond);
