// Filters and blend modes as the documents of atlas libraries write them.

#pragma once

#include "display/display_object.h"
#include "display/filter.h"

class SwfFilter {
public:
    // The keys end like this; in front stands the package of the authoring tool. Shadows are not drawn.
    static constexpr std::string_view filters[] = { "::GlowFilter", "::DropShadowFilter", "::BlurFilter" };

    static Ref<Filter> createFilter(const Value& record); // Null when nothing in it is known.
    static Ref<Filter> createWave(double length = 0.01, double frequency = 0.5);
};

class SwfBlendMode {
public:
    static constexpr std::string_view modes[]
        = { "auto", "none", "normal", "add", "multiply", "screen", "erase", "below" };

    static void setBlendMode(DisplayObject& display, const Value& name); // Any other name is "normal".
};
