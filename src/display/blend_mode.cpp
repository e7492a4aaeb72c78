#include "display/blend_mode.h"

#include <algorithm>
#include <deque>

namespace {

using enum BlendMode::Factor;

constexpr std::string_view factorNames[]
    = { "zero", "one", "sourceColor", "oneMinusSourceColor", "sourceAlpha", "oneMinusSourceAlpha", "destinationColor",
          "oneMinusDestinationColor", "destinationAlpha", "oneMinusDestinationAlpha" };

// Blend modes stay for the whole process, since anything may hold one. A name keeps its first meaning.
std::deque<BlendMode>& modes()
{
    static std::deque<BlendMode> modes{ { "normal", One, OneMinusSourceAlpha }, { "auto", One, OneMinusSourceAlpha },
        { "none", One, Zero }, { "add", One, One }, { "multiply", DestinationColor, OneMinusSourceAlpha },
        { "screen", One, OneMinusSourceColor }, { "erase", Zero, OneMinusSourceAlpha },
        { "below", OneMinusDestinationAlpha, DestinationAlpha } };
    return modes;
}

BlendMode::Factor factorNamed(const Text& name)
{
    const auto found = std::ranges::find(factorNames, name.view());
    if (found == std::end(factorNames))
        throw Error("No blend factor is named " + name.string());
    return static_cast<BlendMode::Factor>(found - factorNames);
}

} // namespace

const BlendMode* BlendMode::named(std::string_view name)
{
    const auto found = std::ranges::find_if(modes(), [&](const BlendMode& mode) { return mode.name == name; });
    return found == modes().end() ? nullptr : &*found;
}

const BlendMode& BlendMode::normal() { return modes().front(); }

const BlendMode& BlendMode::registerMode(const Text& name, const Text& source, const Text& destination)
{
    if (const BlendMode* known = named(name))
        return *known;
    return modes().emplace_back(BlendMode{ name, factorNamed(source), factorNamed(destination) });
}

const BlendMode& BlendMode::of(std::uint8_t equation)
{
    return *std::ranges::find(modes(), equation, &BlendMode::equation);
}
