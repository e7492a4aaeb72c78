// Atlas libraries.

#include "assets/MySourceManager.h"
#include "assets/VertionVo.h"
#include "object/console.h"
#include "shell/Config.h"
#include "shell/Tool_BitmapData.h"
#include "shell/Tool_File.h"
#include "shell/warn.h"
#include "ui/MyView/LayerGpuManager.h"

namespace {

class Libraries final : public Source {
public:
    Libraries() : Source{ "swf" } { }

    void load(MySourceManager& manager, const SourceEntry& entry, const Done& done) override
    {
        if (LayerGpuManager::instance)
            Swf::init(LayerGpuManager::instance->LayerView);
        if (VertionVo::instance && VertionVo::instance->getVertion(entry.name) > 0) {
            try {
                return loadStored(&manager, entry, done);
            } catch (const Error& error) {
                VertionVo::instance->forget(entry.name, error.what());
            }
        }
        loadPackaged(&manager, entry, done);
    }

    void remove(MySourceManager& manager, const SourceEntry& entry) override
    {
        if (const Ref<Swf> library = manager.getSwf(entry.name))
            library->dispose(true);
        manager.Dic_swf->remove(entry.name);
    }

private:
    static void loadPackaged(const Ref<MySourceManager>& manager, const SourceEntry& entry, const Done& done)
    {
        Text folder = entry.location ? entry.location : entry.name;
        if (!folder.contains("assets/") && !entry.isLocationWhole)
            folder = "assets/" + folder;
        const Text file = SourceEntry::inPackage(folder, entry.name);
        const char* picture = nullptr;
        for (const char* ending : { ".png", ".atf", ".jpg" })
            if (!picture && Tool_File::have文件(file + ending))
                picture = ending;
        if (!picture) {
            warn({ "没有对应swf的图片：" + entry.name });
            return done(Result::Failed);
        }
        const Ref<AssetStore> store = make<AssetStore>();
        for (const char* ending : { ".bytes", ".xml", picture })
            store->enqueue(file + ending);
        const auto fail = [=](const Text& reason) {
            warn({ entry.name + "加载失败，重新加载！" + reason });
            store->purge();
            done(Result::Damaged);
        };
        const auto finish = [=] {
            if (manager->isRetired())
                return store->purge();
            try {
                read(manager, entry, store, done);
            } catch (const Error& error) {
                fail(error.what());
            }
        };
        store->loadQueue(
            finish, [manager](double share) { manager->tellProgress(share); }, fail);
    }

    static void loadStored(const Ref<MySourceManager>& manager, const SourceEntry& entry, const Done& done)
    {
        const VertionVo& versions = *VertionVo::instance;
        Console::write("使用网络版本SWF-->" + entry.name);
        Ref<Texture> texture;
        versions.getSWF_BitmapData(entry.name, [&](const Value& picture) { texture = textureOf(picture); });
        if (!texture)
            throw Error("its picture can't be read");
        const Ref<AssetStore> store = make<AssetStore>();
        store->addByteArray(entry.name, versions.getSWF_Bytes(entry.name));
        store->addTexture(entry.name, texture);
        store->addTextureAtlas(entry.name, make<TextureAtlas>(texture, versions.getSWF_XML(entry.name)));
        read(manager, entry, store, done);
    }

    static Ref<Texture> textureOf(const Value& picture)
    {
        if (const auto* packed = picture.as<Bytes>())
            return Texture::fromPicture(packed->data, true);
        const Ref<Bitmap> bitmap = picture.as<Bitmap>();
        if (!bitmap)
            return nullptr;
        constexpr double widest = 2048, safeWidth = 2040;
        const double scale = MySourceManager::swfScale != 1 ? MySourceManager::swfScale
            : !Config::is4096 && bitmap->width() > widest   ? safeWidth / bitmap->width()
                                                            : 1;
        return scale == 1 ? Texture::fromBitmap(bitmap)
                          : Texture::fromBitmap(Tool_BitmapData::on生成NewBD_FromBDScale(bitmap, scale), false, scale);
    }

    static void read(
        const Ref<MySourceManager>& manager, const SourceEntry& entry, const Ref<AssetStore>& store, const Done& done)
    {
        const Ref<Bytes> document = store->getByteArray(entry.name);
        if (!document)
            throw Error("its document can't be read");
        make<Swf>(document, store, [=](const Ref<Swf>& library) {
            library->textureSmoothing = "bilinear";
            library->SwfName = entry.name;
            manager->Dic_swf->set(entry.name, library);
            done(Result::Loaded);
        });
    }
};

Libraries libraries;

} // namespace
