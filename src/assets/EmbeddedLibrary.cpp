#include "assets/EmbeddedLibrary.h"

#include "assets/atlas/Swf.h"
#include "device/device.h"
#include "display/stage.h"
#include "object/statics.h"

static Ref<Swf> library;
static const Statics statics(Lifetime::Run, [] {
    if (const Ref<Swf> former = std::exchange(library, nullptr))
        former->dispose(true);
});

static Ref<Swf> read()
{
    const Files& files = Device::current().files();
    const auto read = [&](const char* ending) {
        const std::string path = files.package() + "/assets/SWF_Module/SWF_Module" + ending;
        if (std::optional<std::string> bytes = files.read(path))
            return *std::move(bytes);
        throw Error(path + " can't be read");
    };
    const Ref<AssetStore> store = make<AssetStore>();
    const Ref<Texture> picture = Texture::fromPicture(read(".png"));
    store->addTextureAtlas("SWF_Module", make<TextureAtlas>(picture, read(".xml")));
    Ref<Swf> made;
    make<Swf>(
        make<Bytes>(read(".bytes")), store, [&](const Ref<Swf>& swf) { made = swf; }, Screen::current().classic);
    made->textureSmoothing = "bilinear";
    return made;
}

static Swf& loaded()
{
    if (!library)
        library = read();
    return *library;
}

bool EmbeddedLibrary::has(const Text& symbol) { return loaded().hasMovieClip(symbol) || loaded().hasSprite(symbol); }

Ref<SwfSprite> EmbeddedLibrary::create(const Text& symbol)
{
    if (const Ref<SwfSprite> made = dynamic_cast<SwfSprite*>(loaded().createDisplayObject(symbol).get()))
        return made;
    throw Error("the program has no clip " + symbol.string());
}
