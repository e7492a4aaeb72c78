#include "display/container.h"
#include "display/painter.h"
#include "display/text/font.h"
#include "display/text/text_field.h"

#include <benchmark/benchmark.h>

#include <filesystem>

namespace {

// A game that has been measured before takes its font with it.
void findFont(const benchmark::State&)
{
    Font::path = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "package/fonts/wqy-microhei.ttc";
}

void scrollTexts(benchmark::State& state) // 500 rows of two texts each, 13 of them in view.
{
    const Ref<Sprite> rows = make<Sprite>();
    for (int row = 0; row < 500; ++row) {
        const Text name = "勇者" + Text(std::to_string(row)),
                   description = "攻击力 120，防御力 80，装备后获得额外的速度";
        for (const Ref<TextField>& field :
            { make<TextField>(200, 30, name, TextFormat{ .size = 22 }), make<TextField>(600, 30, description) }) {
            field->x(field->width());
            field->y(50 * row);
            rows->addChild(field);
        }
    }
    Painter painter;
    int frame = 0;
    for (const auto _ : state) {
        painter.start({ 0, 0, 1136, 640 });
        rows->y(-(frame++ * 7 % 24000));
        rows->render(painter);
    }
}

void layOutText(benchmark::State& state)
{
    const Text text = "攻击力 120，防御力 80，装备后获得额外的速度，持续三个回合。再次使用前需要等待两个回合。";
    for (const auto _ : state)
        benchmark::DoNotOptimize(layOut(text, { .size = 18 }, { .width = 300 }));
}

void drawCharacter(benchmark::State& state) // The picture of one that is not in the pages yet.
{
    const Font& font = Font::current();
    const Font::Look look{ .width = 64 * 27, .height = 64 * 27, .isHinted = state.range(0) != 0 };
    char32_t code = 0x4E00;
    for (const auto _ : state)
        benchmark::DoNotOptimize(font.draw(0x4E00 + code++ % 5000, look));
}

} // namespace

BENCHMARK(scrollTexts)->Setup(findFont)->Unit(benchmark::kMicrosecond);
BENCHMARK(layOutText)->Setup(findFont);
BENCHMARK(drawCharacter)->Setup(findFont)->ArgName("hinted")->Arg(0)->Arg(1);
