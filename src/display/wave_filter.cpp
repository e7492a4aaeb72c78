#include "display/wave_filter.h"

#include "device/device.h"
#include "display/display_object.h"

#include <numbers>

REFLECT(WaveFilter, Filter, addLinear, addRadial);

// Three constants for each source: length, ripples, phase, fading; place and ratio; 1 for rings.
static constexpr std::string_view waveShader = R"(
vec4 filtered(vec2 place)
{
    vec2 square = size / max(size.x, size.y);
    vec2 moved = vec2(0.0);
    for (int source = 1; source < int(constant(0).x); source += 2) {
        vec4 wave = constant(source);
        vec4 where = constant(source + 1);
        vec2 way = where.xy;
        float along = dot(place * square, way);
        if (where.w > 0.0) {
            way = (place - where.xy) * square * vec2(1.0, where.z);
            along = length(way);
            way /= max(along, 0.001);
        }
        moved += way * wave.x * exp(-along * wave.w) * sin(along * wave.y - wave.z);
    }
    return picture(place + moved / square);
})";

void WaveFilter::addLinear(double length, double frequency, double ripples, double angle)
{
    const double radians = angle * std::numbers::pi / 180;
    m_sources.push_back({ length, frequency, ripples, 0, { std::cos(radians), std::sin(radians) }, 0 });
}

void WaveFilter::addRadial(
    double length, double frequency, double ripples, double fading, const Point& center, double ratio)
{
    m_sources.push_back({ length, frequency, ripples, fading, center, ratio });
}

double WaveFilter::margin(const Rectangle& box) const
{
    double length = 0;
    for (const Source& source : m_sources)
        length += std::abs(source.length);
    return std::ceil(length * std::max(box.width, box.height));
}

std::vector<Filter::Pass> WaveFilter::passes(double) const
{
    DisplayObject::requireRedraw();
    const double seconds = Device::exists() ? Device::current().runningTime() / 1000 : 0;
    std::vector<float> constants{ float(m_sources.size() * 2), 0, 0, 0 };
    for (const auto& [length, frequency, ripples, fading, place, ratio] : m_sources) {
        const double phase = std::fmod(seconds * frequency, 1) * 2 * std::numbers::pi;
        for (const double number : { length, ripples, phase, fading, place.x, place.y, ratio, ratio > 0 ? 1.0 : 0.0 })
            constants.push_back(static_cast<float>(number));
    }
    return { { waveShader, std::move(constants), resolution } };
}
