// A loaded atlas library: makes display objects from its symbols, by name.
//
// Its document holds tables "spr", "img", "s9", "mc", "particle" and "text", each from a symbol's name to its record.
// A sprite's record lists its children, a clip's the children of each frame. The first entry of a record may be
// metadata, which the user interface reads.

#pragma once

#include "assets/atlas/SwfImage.h"
#include "assets/atlas/SwfMovieClip.h"
#include "assets/atlas/SwfTextfield.h"
#include "assets/atlas/SwfUpdateManager.h"
#include "display/asset_store.h"

class Swf final : public Object {
public:
    static void init(const Ref<Container>& root); // `root`: its frames move the clips. Only the first call counts.
    static inline Ref<Container> gpuRoot;
    static inline bool canShowColorFilter = true;
    static inline Value DicFont; // Fonts by name, with a "default" for all others.
    static inline double maxBytesAsy = 200; // Larger documents, in MiB, are read in a later frame.

    // `bytes`: the packed document. `assets`: holds the pictures. `done` gets this library, mostly before this returns.
    // `root`: its frames move the library's clips.
    void construct(const Ref<Bytes>& bytes, const Ref<AssetStore>& assets, const Function& done,
        const Ref<Container>& root = gpuRoot);
    void dispose(bool disposeAssets = false); // Its clips stand still from then on.

    // Null for what the library or its pictures lack. `data` describes the object as a child of another.
    Ref<DisplayObject> createDisplayObject(const Text& name);
    Ref<SwfSprite> createSprite(const Text& name, const Value& data = {});
    Ref<SwfImage> createImage(const Text& name, const Value& data = {});
    Ref<SwfImage> createS9Image(const Text& name, const Value& data = {});
    Ref<SwfTextfield> createTextField(const Text& name, const Value& data = {});
    Ref<SwfMovieClip> createMovieClip(const Text& name, const Value& data = {});
    Ref<SwfMovieClip> creat每帧清理MovieClip(const Text& name); // Makes its children anew on each frame.
    Ref<DisplayObject> creatParticle(const Text& name);
    bool hasSprite(const Text& name) const { return record("spr", name).isObject(); }
    bool hasImage(const Text& name) const { return record("img", name).isObject(); }
    bool hasS9Image(const Text& name) const { return record("s9", name).isObject(); }
    bool hasMovieClip(const Text& name) const { return record("mc", name).isObject(); }
    bool hasParticle(const Text& name) const { return record("particle", name).isObject(); }

    // Applies the filter, blend mode and colour of a child's description.
    static void onCheckDataForFilterAndColor(const Ref<DisplayObject>& display, const Value& data);
    static void changeColorFil(const Ref<DisplayObject>& target, const Value& color);
    void changeColor(const Ref<DisplayObject>& target, const Value& color) { changeColorFil(target, color); }

    void mergerSwfData(const Value& document);
    void mergerSwfDataBytes(const Ref<Bytes>& bytes);

    Value swfData() const { return _swfDatas; }
    Ref<AssetStore> assets() const { return _assets; }
    Ref<SwfUpdateManager> swfUpdateManager() const { return _swfUpdateManager; }

    Text SwfName;
    Text textureSmoothing = "none"; // The smoothing of the images that it makes.

private:
    Value record(const char* table, const Text& name) const { return _swfDatas[table][Value(name)]; }
    Ref<DisplayObject> create(const Text& type, const Text& name, const Value& data = {});
    Ref<DisplayObject> createChild(const Value& descriptor);
    Ref<Texture> textureOf(const Text& name) const { return _assets ? _assets->getTexture(name) : nullptr; }
    Value createPools(const Value& counts);
    Ref<SwfMovieClip> createClip(const Text& name, const Value& pools);
    template <class T>
    void name(T& object, const Text& symbol);

    Value _swfDatas;
    Ref<AssetStore> _assets;
    Ref<SwfUpdateManager> _swfUpdateManager;
};

template <>
Class& classOf<Swf>();
