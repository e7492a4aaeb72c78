#include "ui/Tools/MyFilter_LayerAlpha.h"

REFLECT(MyFilter_LayerAlpha, Filter, alpha);

// The alpha counts twice in the last channel: what is left of a faded layer shines a little.
static constexpr std::string_view shader = R"(
vec4 filtered(vec2 place)
{
    vec4 color = picture(place) * constant(0).a;
    return vec4(color.rgb, color.a * color.a);
})";

void MyFilter_LayerAlpha::alpha(double alpha)
{
    m_alpha = alpha;
    DisplayObject::requireRedraw();
}

std::vector<Filter::Pass> MyFilter_LayerAlpha::passes(double) const
{
    return { { shader, { 1, 1, 1, static_cast<float>(m_alpha) }, resolution } };
}
