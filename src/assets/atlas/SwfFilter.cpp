#include "assets/atlas/SwfFilter.h"

#include "display/wave_filter.h"

Ref<Filter> SwfFilter::createFilter(const Value& record)
{
    const auto* map = record.as<Map>();
    if (!map)
        return nullptr;
    std::vector<Value> made;
    for (const auto& [key, filter] : *map) {
        const std::string_view name = key.view();
        if (name.ends_with(filters[0]))
            made.push_back(make<GlowFilter>(toUint32(filter["color"].number()),
                filter["strength"].number() * GlowFilter::authoredStrength, filter["blurX"].number(), 1));
        else if (name.ends_with(filters[2]))
            made.push_back(make<BlurFilter>(filter["blurX"].number() * BlurFilter::authoredBlur,
                filter["blurY"].number() * BlurFilter::authoredBlur));
        else if (name == "wave")
            made.push_back(createWave());
    }
    return made.empty() ? nullptr : Ref<Filter>(make<FilterChain>(Arguments(made)));
}

Ref<Filter> SwfFilter::createWave(double length, double frequency)
{
    const Ref<WaveFilter> wave = make<WaveFilter>();
    wave->addLinear(length, frequency, 50, 30);
    wave->addRadial(0.02, 5, 60, 5, { 0.3, 0.3 }, 1);
    return wave;
}

void SwfBlendMode::setBlendMode(DisplayObject& display, const Value& name)
{
    const bool isKnown = name.isText() && std::ranges::find(modes, name.view()) != std::end(modes);
    display.blendMode(isKnown ? name.text() : "normal");
}
