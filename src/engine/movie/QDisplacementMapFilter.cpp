#include "engine/movie/QDisplacementMapFilter.h"

#include "display/stage.h"
#include "engine/base/Util.h"
#include "object/statics.h"
#include "shell/Config.h"

#include <map>

REFLECT(QDisplacementMapFilter, Object, start, readonly(map), disposeAll);

static std::map<std::tuple<int, int, int>, Ref<Texture>> maps; // Maps by width, height and waves.
static const Statics statics(Lifetime::Restart, [] { QDisplacementMapFilter::disposeAll(); });

void QDisplacementMapFilter::construct(
    const Ref<Object>& display, const Value& layer, const Value& width, const Value& height)
{
    const Value shown = display;
    const Value waves = layer["op"]["wn"];
    const int count = waves.isAbsent() ? 1 : waves.integer();
    const int mapWidth = width.isNumber() ? width.integer() : static_cast<int>(shown["width"].number() * 2);
    const int mapHeight = static_cast<int>(height.isNumber() ? height.number() * 2 : shown["height"].number() * 3);
    Ref<Texture>& map = maps[{ mapWidth, mapHeight, count }];
    if (!map)
        map = Texture::fromBitmap(Util::getWaterBitmapData(mapWidth, mapHeight, count));
    m_map = map;
}

void QDisplacementMapFilter::start()
{
    if (Config::NowGpu)
        Config::NowGpu->clock->add(this);
}

void QDisplacementMapFilter::dispose()
{
    if (Config::NowGpu)
        Config::NowGpu->clock->remove(this);
}

void QDisplacementMapFilter::disposeAll()
{
    for (const auto& [size, map] : std::exchange(maps, {}))
        map->dispose();
}
