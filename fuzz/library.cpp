// The file of an engine library: its clips expand, and its figures move and are drawn.

#include "value_mutator.h"

#include "display/skeleton/animated_skeleton.h"
#include "engine/assets/clip_frames.h"

template <class Action>
static void forEntries(const Value& table, const Action& action)
{
    if (const Ref<Map> map = table.as<Map>())
        for (const auto& [name, entry] : *map)
            try {
                action(entry);
            } catch (const Error&) {
            }
}

static void play(const Value& record)
{
    static const Value pages = ::record({ { "page", Texture::of(TextureRoot::empty(32, 32)) } });
    const Ref<SkeletonData> data = make<SkeletonData>(record["j"], make<SkeletonAtlas>(record["a"].text(), pages));
    const Ref<AnimatedSkeleton> figure = make<AnimatedSkeleton>(data);
    figure->addSkelEventListener([](const Value&, const Value&) {});
    for (const SkeletonData::Animation& animation : data->animations) {
        figure->setAnimation(Text(animation.name), true);
        for (const double seconds : { 0.0, 0.01, 0.3, 100.0 }) {
            figure->advanceTime(seconds);
            Painter painter({ -100, -100, 200, 200 });
            figure->render(painter);
            figure->getBounds(nullptr);
        }
    }
}

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, std::size_t size)
{
    try {
        const Value library = valueOf(data, size);
        forEntries(library["mcObjs"], [](const Value& clip) { expandClip(clip); });
        forEntries(library["aliasObj"], [](const Value& skeleton) { play(skeleton); });
    } catch (const Error&) {
    }
    return 0;
}
