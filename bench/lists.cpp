#include "device/hand/hand_device.h"
#include "display/painter.h"
#include "display/quad.h"
#include "display/stage.h"
#include "object/statics.h"
#include "shell/MainManager.h"
#include "ui/MyView/MySlideMC.h"

#include <benchmark/benchmark.h>

namespace {

// A long list moves under the finger: the rows out of sight cost next to nothing.
void scrollList(benchmark::State& state)
{
    HandDevice device;
    MainManager::getInstence()->init(Screen::current().classic);
    const Ref<Stage> stage = make<Stage>();
    const Ref<Sprite> layer = make<Sprite>();
    stage->addChild(layer);
    const Ref<List> rows = list();
    const Ref<Texture> texture = Texture::of(TextureRoot::empty(64, 64));
    for (int row = 0; row < state.range(0); ++row) {
        const Ref<Sprite> sprite = make<Sprite>();
        for (int part = 0; part < 8; ++part)
            sprite->addChild(make<Image>(texture))->x(part * 64);
        sprite->y(row * 80);
        layer->addChild(sprite);
        rows->add(sprite);
    }
    const Ref<MySlideMC> slide = make<MySlideMC>(layer, false, true, Rectangle{ 0, 0, 600, 480 }, "min");
    slide->h0 = 80;
    slide->setValue("按钮集", list({ rows, nullptr }));

    Painter painter;
    int place = 0;
    for (const auto _ : state) {
        place = (place + 7) % 800;
        slide->setValue("改变y", -place);
        painter.start({ 0, 0, 1136, 640 });
        stage->draw(painter);
    }
    slide->destroyF();
    Statics::reset(Lifetime::Run);
}

} // namespace

BENCHMARK(scrollList)->ArgName("rows")->Arg(20)->Arg(500)->Unit(benchmark::kMicrosecond);
