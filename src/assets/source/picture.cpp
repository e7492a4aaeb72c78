// Single pictures, and pictures with parts.

#include "assets/MySourceManager.h"
#include "assets/VertionVo.h"
#include "device/device.h"
#include "shell/Config.h"
#include "shell/warn.h"

namespace {

// Brings pictures and atlases into the manager's `pictures` and takes them out again under the
// same entry name. A single picture is looked for among the stored versions first, then in the
// package or, for the type "net", on the network. An atlas is a pair of package files that go
// through the same queue. Both classes report Loaded through `done` when their queue or request
// has ended.
class Pictures final : public Source {
public:
    Pictures() : Source{ "png", "jpg", "atf", "net" } { }

    // A picture that can't be read counts as loaded, without a texture.
    void load(MySourceManager& manager, const SourceEntry& entry, const Done& done) override
    {
        const Text folder = entry.location ? entry.location : "assets/";
        // The Ref keeps the manager alive until the answer comes. The error message is set only
        // around `done`, so it covers whatever the caller does there.
        const auto finish = [manager = Ref(&manager), done] {
            Config::addErrorMessage({ "completeF_Pic：Arr_waite=" + manager->entriesLeft() });
            done(Result::Loaded);
            Config::clearErrorMessage();
        };
        if (const Ref<Texture> stored = storedTexture(entry.name)) {
            manager.pictures->addTexture(entry.name, stored);
            return finish();
        }
        if (entry.type != "net") {
            manager.pictures->enqueue(SourceEntry::inPackage(folder, entry.name + "." + entry.type));
            return manager.pictures->loadQueue(finish);
        }
        // For "net" the location alone makes the address; the name only serves as the key of the
        // texture.
        HttpRequest request{ .address = SourceEntry::inPackage(nullptr, folder).string() };
        request.onDone = [=, manager = Ref(&manager)](std::string body) {
            try {
                // A manager that was retired during the request gets no texture, but finish()
                // still runs, so the caller is still answered.
                if (!manager->isRetired())
                    manager->pictures->addTexture(entry.name, Texture::fromPicture(std::move(body)));
            } catch (const Error& error) {
                warn({ folder, error.what() });
            }
            finish();
        };
        request.onFailure = [=](const std::string& reason) {
            warn({ reason });
            finish();
        };
        m_transfer = Device::current().network().request(std::move(request));
    }

    void remove(MySourceManager& manager, const SourceEntry& entry) override
    {
        manager.pictures->removeTexture(entry.name);
    }

private:
    static Ref<Texture> storedTexture(const Text& name)
    {
        const Ref<VertionVo> versions = VertionVo::instance;
        // Only a version above 0 is looked up. Null sends load() on to the package or the network.
        if (!versions || versions->getVertion(name) <= 0)
            return nullptr;
        Ref<Texture> texture;
        try {
            // The callback writes to a local variable by reference, so it must run before this
            // call returns.
            versions->getPNG_BitmapData(name, [&](const Value& picture) {
                if (const auto* packed = picture.as<Bytes>())
                    texture = Texture::fromPicture(packed->data, true);
                else if (const Ref<Bitmap> bitmap = picture.as<Bitmap>())
                    texture = Texture::fromBitmap(bitmap);
            });
        } catch (const Error& error) {
            warn({ name, error.what() });
        }
        // Whatever gave no texture, by an exception or by a value of another type, is forgotten.
        if (!texture)
            versions->forget(name);
        return texture;
    }

    std::unique_ptr<Transfer> m_transfer;
};

class Atlases final : public Source {
public:
    Atlases() : Source{ "atlas" } { }

    void load(MySourceManager& manager, const SourceEntry& entry, const Done& done) override
    {
        // An entry "ui" queues "ui.png" and "ui.xml". Unlike Pictures, this passes the location on
        // without a default folder.
        for (const char* ending : { ".png", ".xml" })
            manager.pictures->enqueue(SourceEntry::inPackage(entry.location, entry.name + ending));
        manager.pictures->loadQueue([done] { done(Result::Loaded); });
    }

    void remove(MySourceManager& manager, const SourceEntry& entry) override
    {
        manager.pictures->removeTextureAtlas(entry.name);
    }
};

Pictures pictures;
Atlases atlases;

} // namespace
