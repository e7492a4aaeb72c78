// An emitter's definition as text.

#include "display/particle/particle_system.h"

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, std::size_t size)
{
    static const Ref<Texture> spark = Texture::of(TextureRoot::empty(8, 8));
    try {
        const Ref<ParticleDefinition> definition
            = ParticleDefinition::parse({ reinterpret_cast<const char*>(data), size });
        const Ref<ParticleSystem> emitter = make<ParticleSystem>(definition, spark);
        emitter->start();
        for (const double seconds : { 0.0, 1 / 30.0, 0.5, 100.0 }) {
            emitter->advanceTime(seconds);
            Painter painter({ -100, -100, 200, 200 });
            emitter->render(painter);
        }
    } catch (const Error&) {
    }
    return 0;
}
