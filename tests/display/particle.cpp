/*
 * Checks particle systems from the parsing of their XML to the finished picture. A definition and
 * a texture make a system, which emits after start(), ages its particles in advanceTime and paints
 * them in render. The tests step it at thirty frames a second and count the living particles or
 * compare pixels. Most of them vary one definition by swapping single values in its text.
 */
#include "display/particle/particle_system.h"

#include "device/hand/hand_device.h"
#include "display/expect_picture.h"
#include "display/renderer.h"
#include "object/statics.h"

#include <numbers>

namespace {

// The numbers matter below: 200 particles with a life of 1 ± 0.4 seconds come to about 200 new
// ones a second, none of which lives longer than 1.4.
const std::string fire = R"(<?xml version="1.0"?>
<particleEmitterConfig>
  <texture name="spark.png"/>
  <sourcePosition x="300" y="300"/> <sourcePositionVariance x="12" y="2"/>
  <speed value="70"/> <speedVariance value="25"/>
  <particleLifeSpan value="1"/> <particleLifespanVariance value="0.4"/>
  <angle value="-90"/> <angleVariance value="15"/>
  <gravity x="0" y="-20"/>
  <startColor red="1" green="0.5" blue="0.1" alpha="0.6"/> <startColorVariance red="0" green="0.1" blue="0" alpha="0"/>
  <finishColor red="0.8" green="0" blue="0" alpha="0"/>
  <maxParticles value="200"/>
  <startParticleSize value="32"/> <startParticleSizeVariance value="8"/> <finishParticleSize value="6"/>
  <duration value="-1"/> <emitterType value="0"/>
  <blendFuncSource value="770"/> <blendFuncDestination value="1"/>
</particleEmitterConfig>)";

std::string with(const std::string& from, const std::string& to)
{
    std::string text = fire;
    // The first match alone is replaced. The text must occur in the definition, otherwise find
    // returns npos and replace throws std::out_of_range.
    return text.replace(text.find(from), from.size(), to);
}

Ref<Texture> spark()
{
    const auto bitmap = make<Bitmap>(32, 32);
    for (int y = 0; y < 32; ++y)
        for (int x = 0; x < 32; ++x) {
            // 15.5 is the middle of the pixels 0 to 31. The light falls to 0 at a distance of 16,
            // and its square goes into the alpha of a white pixel.
            const double light = std::max(0.0, 1 - std::hypot(x - 15.5, y - 15.5) / 16);
            bitmap->pixel(x, y, unsigned(light * light * 255) << 24 | 0xFFFFFF);
        }
    return Texture::fromBitmap(bitmap);
}

void advance(ParticleSystem& system, double seconds)
{
    // The small margin keeps rounding errors in the sum from adding a frame: half a second is to
    // be 15 frames, not 16.
    for (double frame = 0; frame < seconds - 1e-9; frame += 1 / 30.0)
        system.advanceTime(1 / 30.0);
}

} // namespace

TEST(Particle, RefusesWhatIsNoDefinition)
{
    // Besides what is no such XML at all, a definition that is cut short, a negative count, an
    // unknown blend factor and NaN must be refused.
    for (const std::string& text : { std::string(), std::string("fire"), std::string("<svg/>"), fire.substr(0, 300),
             with("\"200\"", "\"-1\""), with("\"770\"", "\"99\""), with("\"200\"", "\"NaN\"") })
        EXPECT_THROW(ParticleDefinition::parse(text), Error) << text;
    // Too large a count is lowered to the limit instead of being refused.
    EXPECT_EQ(ParticleDefinition::parse(with("\"200\"", "\"1e12\""))->maxParticles, ParticleDefinition::mostParticles);
    EXPECT_EQ(ParticleDefinition::parse(fire)->blend->equation(), BlendMode::named("add")->equation());
}

TEST(Particle, LivesAndDies)
{
    const auto system = make<ParticleSystem>(fire, spark());
    advance(*system, 1);
    EXPECT_EQ(system->numParticles(), 0); // The system has not started.
    system->start();
    advance(*system, 0.5);
    // Half a second at 200 a second. The shortest life is 0.6, so none has died yet.
    EXPECT_NEAR(system->numParticles(), 100, 2);
    advance(*system, 5);
    EXPECT_GT(system->numParticles(), 170);
    EXPECT_LE(system->numParticles(), 200);
    system->stop();
    advance(*system, 0.5);
    // Stopping ends the emission, but the living particles stay until their time is up.
    EXPECT_GT(system->numParticles(), 0);
    // 1.5 seconds after the stop is more than the longest life of 1.4.
    advance(*system, 1);
    EXPECT_EQ(system->numParticles(), 0);

    const auto puff = make<ParticleSystem>(with("<duration value=\"-1\"/>", "<duration value=\"0.2\"/>"), spark());
    puff->start();
    // Emission ends by itself after 0.2 seconds, and the last particles are gone by 1.6.
    advance(*puff, 3);
    EXPECT_EQ(puff->numParticles(), 0);
    const auto flash = make<ParticleSystem>(with("<particleLifeSpan value=\"1\"/>", ""), spark());
    flash->start();
    advance(*flash, 1); // Particles without a life take no time either.
    EXPECT_LE(flash->numParticles(), 200);
}

TEST(Particle, StaysWhereItWasEmitted)
{
    Statics::reset(Lifetime::Run); // Each system flickers in its own way.
    HandDevice device(HandDevice::Options{ .width = 320, .height = 160, .hasGpu = true });
    const std::string circles = with("<emitterType value=\"0\"/>",
        "<emitterType value=\"1\"/> <maxRadius value=\"50\"/> <rotatePerSecond value=\"180\"/>");
    Painter painter({ 0, 0, 320, 160 });
    const auto show = [&](ParticleSystem& system) {
        system.start();
        advance(system, 1);
        // The emitter moves on while particles are alive. Those already emitted must stay behind,
        // which the stored picture shows as two separate places.
        system.emitterX += 60;
        advance(system, 0.3);
        system.render(painter);
    };
    const auto still = make<ParticleSystem>(fire, spark()), turning = make<ParticleSystem>(circles, spark());
    still->emitterX = 40;
    still->emitterY = 120;
    show(*still);
    turning->emitterX = 200;
    turning->emitterY = 80;
    show(*turning);
    Renderer::current().draw(painter, 0x102030);
    expectPicture(Renderer::current().picture(), "particles");
}

TEST(Particle, LeavesTheClockWhenItIsDisposedOf)
{
    const HandDevice device;
    const Ref<AnimationClock> clock = make<AnimationClock>();
    const Ref<ParticleSystem> system = make<ParticleSystem>(Text(fire), spark());
    clock->add(system);
    system->start();
    clock->advanceTime(0.1);
    EXPECT_TRUE(clock->contains(system));
    system->dispose();
    // The disposed system leaves during the next pass, not through a call to remove it.
    clock->advanceTime(0.1);
    EXPECT_FALSE(clock->contains(system));
}
