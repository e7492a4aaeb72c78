#include "display/particle/particle_definition.h"

#include <numbers>

#include <pugixml.hpp>

REFLECT(ParticleDefinition, Object, maxParticles, duration);

namespace {

constexpr double degree = std::numbers::pi / 180;

bool isSame(std::string_view a, std::string_view b) // Programs disagree on capitals.
{
    return std::ranges::equal(a, b, [](char x, char y) { return std::tolower(x) == std::tolower(y); });
}

class Reader {
public:
    explicit Reader(const pugi::xml_node& root) : m_root(root) { }

    double number(std::string_view element, const char* attribute = "value") const
    {
        const auto found = m_root.find_child([&](const pugi::xml_node& node) { return isSame(node.name(), element); });
        const double number = found.attribute(attribute).as_double();
        return std::isfinite(number) ? number : 0;
    }
    ParticleDefinition::Spread spread(std::string_view element, std::string_view variance, double unit = 1) const
    {
        return { number(element) * unit, number(variance) * unit };
    }
    ParticleDefinition::Color color(std::string_view element, std::string_view variance) const
    {
        const auto channel = [&](const char* name) -> ParticleDefinition::Spread {
            return { number(element, name), number(variance, name) };
        };
        return { channel("red"), channel("green"), channel("blue"), channel("alpha") };
    }
    Text factor(std::string_view element) const // The factor with this number in OpenGL.
    {
        switch (static_cast<int>(number(element))) {
        case 0:
            return "zero";
        case 1:
        case 0x302: // The alpha of the source, with which our colours are multiplied already.
            return "one";
        case 0x300:
            return "sourceColor";
        case 0x301:
            return "oneMinusSourceColor";
        case 0x303:
            return "oneMinusSourceAlpha";
        case 0x304:
            return "destinationAlpha";
        case 0x305:
            return "oneMinusDestinationAlpha";
        case 0x306:
            return "destinationColor";
        case 0x307:
            return "oneMinusDestinationColor";
        default:
            throw Error("A particle definition asks for an unknown blend factor");
        }
    }

private:
    pugi::xml_node m_root;
};

} // namespace

Ref<ParticleDefinition> ParticleDefinition::parse(std::string_view xml)
{
    pugi::xml_document document;
    const pugi::xml_parse_result result = document.load_buffer(xml.data(), xml.size());
    if (!result)
        throw Error("A damaged particle definition: " + std::string(result.description()));
    const Reader reader(document.document_element());
    if (reader.number("maxParticles") < 1)
        throw Error("This is no particle definition");

    const auto definition = make<ParticleDefinition>();
    definition->maxParticles = static_cast<int>(std::min<double>(reader.number("maxParticles"), mostParticles));
    definition->duration = reader.number("duration");
    definition->lifespan = reader.spread("particleLifespan", "particleLifespanVariance");
    definition->angle = reader.spread("angle", "angleVariance", degree);
    definition->positionVariance
        = { reader.number("sourcePositionVariance", "x"), reader.number("sourcePositionVariance", "y") };
    definition->startSize = reader.spread("startParticleSize", "startParticleSizeVariance");
    definition->endSize = reader.spread("finishParticleSize", "finishParticleSizeVariance");
    definition->startRotation = reader.spread("rotationStart", "rotationStartVariance", degree);
    definition->endRotation = reader.spread("rotationEnd", "rotationEndVariance", degree);
    definition->startColor = reader.color("startColor", "startColorVariance");
    definition->endColor = reader.color("finishColor", "finishColorVariance");

    definition->speed = reader.spread("speed", "speedVariance");
    definition->gravity = { reader.number("gravity", "x"), reader.number("gravity", "y") };
    definition->radialAcceleration = reader.spread("radialAcceleration", "radialAccelVariance");
    definition->tangentialAcceleration = reader.spread("tangentialAcceleration", "tangentialAccelVariance");
    definition->isCircling = reader.number("emitterType") == 1;
    definition->startRadius = reader.spread("maxRadius", "maxRadiusVariance");
    definition->endRadius = reader.spread("minRadius", "minRadiusVariance");
    definition->turnPerSecond = reader.spread("rotatePerSecond", "rotatePerSecondVariance", degree);

    const Text source = reader.factor("blendFuncSource"), destination = reader.factor("blendFuncDestination");
    definition->blend = &BlendMode::registerMode(source.string() + '_' + destination.string(), source, destination);
    return definition;
}
