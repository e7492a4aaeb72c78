// Descriptions of pictures that hold many: those of skeletons, layouts and engine libraries.

#include "display/skeleton/skeleton_atlas.h"
#include "display/texture_atlas.h"
#include "engine/assets/UNTexture.h"
#include "object/class.h"

template <class Action>
static void mayFail(const Action& action)
{
    try {
        action();
    } catch (const Error&) {
    }
}

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, std::size_t size)
{
    static const Ref<Texture> page = Texture::of(TextureRoot::empty(32, 32));
    static const Value pages = record({ { "page", page } });
    const Text text = Text::fromOutside({ reinterpret_cast<const char*>(data), size });
    mayFail([&] { make<SkeletonAtlas>(text, pages); });
    mayFail([&] { make<TextureAtlas>(page, text); });
    mayFail([&] { UNTexture::imagePath(text); });
    mayFail([&] { UNTexture::unTexture(page, text, record(), 2); });
    return 0;
}
