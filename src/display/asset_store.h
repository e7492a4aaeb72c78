// Textures, their atlases and raw data, filed under the names of their files without folder and extension.

#pragma once

#include "display/texture_atlas.h"
#include "object/bytes.h"

class AssetStore final : public Object {
public:
    void enqueue(const Text& path); // The path of a file in the package.
    // Reads all that was enqueued: pictures become textures, an atlas description that of the picture with its name,
    // the rest bytes. `onProgress` gets 0 to 1, `onError` a text for each file that fails and is left out, and
    // `onComplete` comes at last in any case, unless purge() comes before.
    void loadQueue(const Function& onComplete, const Function& onProgress = nullptr, const Function& onError = nullptr);

    Ref<Texture> getTexture(const Text& name) const; // Searches every atlas too. Null if there is none.
    Ref<List> getTextures(const Text& prefix = "") const; // The textures in the order of their names.
    Ref<TextureAtlas> getTextureAtlas(const Text& name) const;
    Ref<Bytes> getByteArray(const Text& name) const;
    // What had the name before is disposed of.
    void addTexture(const Text& name, const Ref<Texture>& texture);
    void addTextureAtlas(const Text& name, const Ref<TextureAtlas>& atlas);
    void addByteArray(const Text& name, const Ref<Bytes>& bytes);
    void removeTexture(const Text& name);
    void removeTextureAtlas(const Text& name);

    void purge(); // Disposes of everything and stops loading.
    void dispose() { purge(); }

private:
    struct Loading;
    void file(const std::shared_ptr<Loading>&, const std::string& path, std::string bytes);
    void finish(const std::shared_ptr<Loading>&);

    template <class T>
    using Named = std::map<std::string, Ref<T>, std::less<>>;
    std::vector<std::string> m_queue;
    Named<Texture> m_textures;
    Named<TextureAtlas> m_atlases;
    Named<Bytes> m_bytes;
    int m_purges = 0; // What began to load before the last one has no place to go.
};

template <>
Class& classOf<AssetStore>();
