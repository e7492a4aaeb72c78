// Puts a filter on what is displayed, in place of the one that it has.

#pragma once

#include "display/display_object.h"
#include "display/filter.h"

class Tool_Filters final : public Object {
public:
    static void addWaveFilter(const Ref<DisplayObject>&);
    static void addLayerAlpha(const Ref<DisplayObject>&, double alpha = 0.5);
    // "灰度", "亮度", "反色" or "颜色"; null for any other kind, which changes nothing.
    static Ref<Filter> addColorFilter(const Ref<DisplayObject>&, const Text& kind, const Value& value = {});
    // Cached, the result is drawn once: for what does not move.
    static void addGlowFilter(const Ref<DisplayObject>&, unsigned color = 0xFFFF00, double alpha = 1, double blur = 1,
        double quality = 0.5, bool cache = false);
    static void addBlurFilter(
        const Ref<DisplayObject>&, double blurX = 1, double blurY = 1, double quality = 1, bool cache = false);
    static void onClearFilters(const Ref<DisplayObject>&);
};

template <>
Class& classOf<Tool_Filters>();
