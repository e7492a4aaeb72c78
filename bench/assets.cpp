#include "assets/atlas/Swf.h"
#include "device/deflate.h"
#include "device/hand/hand_device.h"
#include "display/stage.h"
#include "object/statics.h"

#include <benchmark/benchmark.h>

namespace {

// 200 clips of ten children play. The children move on each frame, or stay where they are.
void playClips(benchmark::State& state)
{
    constexpr int clips = 200, children = 10, frames = 30;
    const bool isMoving = state.range(0);
    HandDevice device;
    const auto display = make<GpuDisplay>(nullptr, Rectangle{ 0, 0, 1136, 640 }, 1136, 640);
    display->start();
    Swf::init(display->stage);
    SwfMovieClip::FPS_default = 30;
    SwfMovieClip::TimeFrame = 1000.0 / 30;

    const Ref<AssetStore> store = make<AssetStore>();
    std::string images, counts, places;
    for (int child = 0; child < children; ++child) {
        const std::string name = "img_" + std::to_string(child), comma = child ? "," : "";
        store->addTexture(name, Texture::fromColor(10, 10));
        images += comma + "\"" + name + "\":[0,0]";
        counts += comma + "\"" + name + "\":[\"img\",1]";
    }
    for (int frame = 0; frame < frames; ++frame) {
        places += frame ? ",[" : "[";
        for (int child = 0; child < children; ++child) {
            const std::string x = std::to_string(isMoving ? frame + child : child);
            places += (child ? ",{" : "{") + std::string(R"("type":"img","url":"img_)") + std::to_string(child)
                + R"(","name":"","index":0,"alpha":1,"sx":1,"sy":1,"skewx":0,"skewy":0,"x":)" + x + ",\"y\":" + x + "}";
        }
        places += "]";
    }
    const std::string document = "{\"img\":{" + images + "},\"mc\":{\"mc\":{\"loop\":true,\"labels\":[],\"frames\":["
        + places + "],\"objCount\":{" + counts + "}}}}";
    Ref<Swf> library;
    make<Swf>(make<Bytes>(deflate(document)), store, [&](const Ref<Swf>& made) { library = made; });
    for (int clip = 0; clip < clips; ++clip)
        display->stage->addChild(library->createMovieClip("mc"));

    for (const auto _ : state)
        DisplayObject::enterFrame(*display->stage);
    display->dispose();
    library->dispose(true);
    Statics::reset(Lifetime::Run);
}

} // namespace

BENCHMARK(playClips)->ArgName("moving")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);
