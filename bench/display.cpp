#include "device/hand/hand_device.h"
#include "display/painter.h"
#include "display/quad.h"
#include "display/renderer.h"
#include "display/stage.h"

#include <benchmark/benchmark.h>

namespace {

// The pictures of a few atlases, moving and turning all over the stage.
struct Crowd {
    Crowd(int count, int atlases, bool isTurning) : isTurning(isTurning)
    {
        stage->stageWidth = 1136;
        stage->stageHeight = 640;
        stage->viewport = { 0, 0, 2340, 1318 };
        std::vector<Ref<Texture>> textures;
        for (int atlas = 0; atlas < atlases; ++atlas) {
            const Ref<Texture> whole = Texture::of(TextureRoot::empty(1024, 1024));
            for (int part = 0; part < 16; ++part)
                textures.push_back(whole->part({ part % 4 * 40.0, double(part / 4) * 40, 40, 40 }));
        }
        for (int index = 0; index < count; ++index) {
            sprites.push_back(make<Image>(textures[index * 7 % textures.size()]));
            stage->addChild(sprites.back());
        }
        move();
    }

    void move()
    {
        ++time;
        for (std::size_t index = 0; index < sprites.size(); ++index) {
            sprites[index]->x(double((index * 37 + time * 3) % 1100));
            sprites[index]->y(double((index * 91 + time) % 600));
            if (isTurning)
                sprites[index]->rotation(double(time + index) / 100);
        }
    }

    Ref<Stage> stage = make<Stage>();
    std::vector<Ref<Image>> sprites;
    std::size_t time = 0;
    bool isTurning;
};

void drawSprites(benchmark::State& state)
{
    Crowd crowd(10000, static_cast<int>(state.range(0)), state.range(1));
    Painter painter;
    Batcher batcher;
    for (const auto _ : state) {
        state.PauseTiming();
        crowd.move();
        state.ResumeTiming();
        painter.start(crowd.stage->viewport);
        painter.state.matrix = crowd.stage->toScreen();
        crowd.stage->draw(painter);
        batcher.batch(painter.list());
    }
    state.counters["calls"] = double(batcher.calls.size());
}

void moveSprites(benchmark::State& state)
{
    Crowd crowd(10000, 1, state.range(0));
    for (const auto _ : state)
        crowd.move();
}

// A picture of a screen, as tests take it: without a graphics card.
void drawPicture(benchmark::State& state)
{
    HandDevice device(HandDevice::Options{ .hasGpu = true });
    Crowd crowd(200, 2, true);
    crowd.stage->viewport = { 0, 0, 1136, 640 };
    Painter painter;
    for (const auto _ : state) {
        crowd.move();
        painter.start(crowd.stage->viewport);
        painter.state.matrix = crowd.stage->toScreen();
        crowd.stage->draw(painter);
        Renderer::current().draw(painter);
        benchmark::DoNotOptimize(Renderer::current().picture());
    }
}

void uploadPicture(benchmark::State& state)
{
    HandDevice device(HandDevice::Options{ .hasGpu = true });
    const auto bitmap = make<Bitmap>(2048, 2048, 0x80FF8040);
    const Ref<TextureRoot> root = TextureRoot::empty(2048, 2048);
    for (const auto _ : state)
        Renderer::current().upload(*root, bitmap);
}

} // namespace

BENCHMARK(drawSprites)
    ->ArgNames({ "atlases", "turning" })
    ->Args({ 1, 0 })
    ->Args({ 1, 1 })
    ->Args({ 4, 0 })
    ->Unit(benchmark::kMicrosecond);
BENCHMARK(moveSprites)->ArgName("turning")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);
BENCHMARK(drawPicture)->Unit(benchmark::kMicrosecond);
BENCHMARK(uploadPicture)->Unit(benchmark::kMicrosecond);
