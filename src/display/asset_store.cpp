/*
 * Reads queued files in the background and keeps them by name as textures, atlases or bytes.
 * loadQueue() starts a read for each path; file() sorts what arrives by its content and ending,
 * and finish() counts it, builds the atlases after the last file and then calls onComplete. The
 * callbacks of one queue share a Loading. A purge in between makes the pending ones give up, and
 * onComplete isn't called.
 */
#include "display/asset_store.h"

#include "device/device.h"

REFLECT(AssetStore, Object, enqueue, loadQueue, getTexture, getTextures, getTextureAtlas, getByteArray, addTexture,
    addTextureAtlas, addByteArray, removeTexture, removeTextureAtlas, purge);

// Filled by position in loadQueue(), so the order of the fields matters.
struct AssetStore::Loading {
    Function onComplete;
    Function onProgress;
    Function onError;
    std::size_t total = 0;
    std::size_t done = 0;
    std::vector<std::pair<std::string, std::string>> descriptions; // Atlases, whose pictures may come later.
    int purges = 0; // The store's purges before the loading began.

    void fail(const std::string& path, const std::string& reason) const
    {
        if (onError)
            onError(path + ": " + reason);
    }
};

namespace {

// "art/hero.png" gives "hero", and "a.b.png" gives "a.b". Without a slash or a dot, rfind's npos
// makes the cut take the whole.
std::string nameOf(const std::string& path)
{
    const std::string file = path.substr(path.rfind('/') + 1);
    return file.substr(0, file.rfind('.'));
}

template <class Map>
auto find(const Map& map, const Text& name) -> typename Map::mapped_type
{
    const auto found = map.find(name.view());
    return found == map.end() ? nullptr : found->second;
}

template <class Map, class Thing>
void replace(Map& map, const Text& name, const Thing& thing)
{
    Thing& place = map[name.string()];
    // The thing replaced is disposed of, unless it is the same one added again, which must stay
    // usable.
    if (place && place != thing)
        place->dispose();
    place = thing;
}

template <class Map>
void remove(Map& map, const Text& name)
{
    if (const auto found = map.find(name.view()); found != map.end()) {
        found->second->dispose();
        map.erase(found);
    }
}

} // namespace

void AssetStore::enqueue(const Text& path) { m_queue.push_back(path.string()); }

void AssetStore::loadQueue(const Function& onComplete, const Function& onProgress, const Function& onError)
{
    // The size is taken before the empty path below is added, so an empty queue has a total of 0.
    const auto loading
        = std::make_shared<Loading>(Loading{ onComplete, onProgress, onError, m_queue.size(), 0, {}, m_purges });
    Files& files = Device::current().files();
    if (m_queue.empty())
        m_queue.push_back(""); // An empty queue completes in a later frame, like every other.
    for (const std::string& path : std::exchange(m_queue, {}))
        files.readLater(Files::inside(files.package(), path).value_or(""),
            [kept = Ref(this), loading, path](std::optional<std::string> bytes) {
                if (kept->m_purges != loading->purges)
                    return;
                if (bytes)
                    return kept->file(loading, path, std::move(*bytes));
                // The empty path of an empty queue is no error. A file that failed still counts as
                // finished, else the queue would never end.
                if (!path.empty())
                    loading->fail(path, "it can't be read");
                kept->finish(loading);
            });
}

void AssetStore::file(const std::shared_ptr<Loading>& loading, const std::string& path, std::string bytes)
{
    if (TextureRoot::isPicture(bytes))
        return Texture::fromPictureLater(
            std::move(bytes), [kept = Ref(this), loading, path](const Ref<Texture>& texture, const std::string& error) {
                if (kept->m_purges != loading->purges)
                    return;
                if (texture)
                    kept->addTexture(nameOf(path), texture);
                else
                    loading->fail(path, error);
                kept->finish(loading);
            });
    // A description's picture may still be on the way, so the atlas is made in finish().
    if (path.ends_with(".xml"))
        loading->descriptions.emplace_back(path, std::move(bytes));
    else if (path.ends_with(".png") || path.ends_with(".jpg") || path.ends_with(".atf"))
        loading->fail(path, "it is no picture");
    else
        addByteArray(nameOf(path), make<Bytes>(std::move(bytes)));
    finish(loading);
}

// Counts a finished file and ends the queue after the last. Any callback may have purged the store.
void AssetStore::finish(const std::shared_ptr<Loading>& loading)
{
    const Ref<AssetStore> kept = this;
    ++loading->done;
    // The third of four files gives 0.75. An empty queue has a total of 0: it skips this and
    // passes the test below with 1 done.
    if (m_purges == loading->purges && loading->onProgress && loading->total > 0)
        loading->onProgress(double(loading->done) / double(loading->total));
    if (m_purges != loading->purges || loading->done < loading->total)
        return;
    for (const auto& [described, xml] : loading->descriptions)
        try {
            // An atlas takes the texture of its own name: "art/hero.xml" needs "hero", as from
            // "art/hero.png".
            const std::string name = nameOf(described);
            const Ref<Texture> texture = getTexture(name);
            if (!texture)
                throw Error("its picture is missing");
            addTextureAtlas(name, make<TextureAtlas>(texture, xml));
        } catch (const Error& error) {
            loading->fail(described, error.what());
        }
    if (m_purges == loading->purges)
        loading->onComplete();
}

Ref<Texture> AssetStore::getTexture(const Text& name) const
{
    // A texture added by itself hides one of the same name in an atlas.
    if (const Ref<Texture> texture = find(m_textures, name))
        return texture;
    for (const auto& [key, atlas] : m_atlases)
        if (const Ref<Texture> texture = atlas->getTexture(name))
            return texture;
    return nullptr;
}

Ref<List> AssetStore::getTextures(const Text& prefix) const
{
    // Sorts by name across textures and atlases. The keys are views into names kept elsewhere,
    // which must not change until the list is built.
    std::map<std::string_view, Value> found;
    // With "run", "walk_1", "walk_2" and "win", the prefix "walk_" starts at "walk_1" and stops at
    // "win". An empty prefix takes them all.
    for (auto one = m_textures.lower_bound(prefix.view());
         one != m_textures.end() && one->first.starts_with(prefix.view()); ++one)
        found.emplace(one->first, one->second);
    for (const auto& [name, atlas] : m_atlases)
        atlas->collect(prefix, found);
    const Ref<List> textures = list();
    for (const auto& [name, texture] : found)
        textures->add(texture);
    return textures;
}

Ref<TextureAtlas> AssetStore::getTextureAtlas(const Text& name) const { return find(m_atlases, name); }
Ref<Bytes> AssetStore::getByteArray(const Text& name) const { return find(m_bytes, name); }

void AssetStore::addTexture(const Text& name, const Ref<Texture>& texture) { replace(m_textures, name, texture); }
void AssetStore::addTextureAtlas(const Text& name, const Ref<TextureAtlas>& atlas) { replace(m_atlases, name, atlas); }
void AssetStore::addByteArray(const Text& name, const Ref<Bytes>& bytes) { m_bytes[name.string()] = bytes; }
void AssetStore::removeTexture(const Text& name) { remove(m_textures, name); }

// The texture of the same name goes too, since that is the one finish() builds an atlas from.
void AssetStore::removeTextureAtlas(const Text& name)
{
    remove(m_atlases, name);
    remove(m_textures, name);
}

void AssetStore::purge()
{
    // Callbacks still under way compare this number with theirs and drop what they bring.
    ++m_purges;
    m_queue.clear();
    for (const auto& [name, atlas] : std::exchange(m_atlases, {}))
        atlas->dispose();
    for (const auto& [name, texture] : std::exchange(m_textures, {}))
        texture->dispose();
    m_bytes.clear();
}
