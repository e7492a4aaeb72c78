#include "ui/Tools/Tool_Filters.h"

#include "assets/atlas/SwfFilter.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/Tools/MyFilter_LayerAlpha.h"

REFLECT(
    Tool_Filters, Object, addWaveFilter, addLayerAlpha, addColorFilter, addGlowFilter, addBlurFilter, onClearFilters);

static void put(const Ref<DisplayObject>& target, const Ref<Filter>& filter, bool cache = false)
{
    if (cache)
        filter->cache();
    target->filter(filter);
}

void Tool_Filters::addWaveFilter(const Ref<DisplayObject>& target) { put(target, SwfFilter::createWave()); }

void Tool_Filters::addLayerAlpha(const Ref<DisplayObject>& target, double alpha)
{
    put(target, make<MyFilter_LayerAlpha>(alpha));
}

Ref<Filter> Tool_Filters::addColorFilter(const Ref<DisplayObject>& target, const Text& kind, const Value& value)
{
    return Tool_ObjUtils::getInstance()->add颜色滤镜(target, kind, value);
}

void Tool_Filters::addGlowFilter(
    const Ref<DisplayObject>& target, unsigned color, double alpha, double blur, double quality, bool cache)
{
    put(target, make<GlowFilter>(color, alpha, blur, quality), cache);
}

void Tool_Filters::addBlurFilter(
    const Ref<DisplayObject>& target, double blurX, double blurY, double quality, bool cache)
{
    put(target, make<BlurFilter>(blurX, blurY, quality), cache);
}

void Tool_Filters::onClearFilters(const Ref<DisplayObject>& target)
{
    if (const Ref<Filter> filter = target->filter())
        filter->dispose();
    target->filter(nullptr);
}
