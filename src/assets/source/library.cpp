// Atlas libraries.

#include "assets/MySourceManager.h"
#include "shell/Config.h"
#include "shell/Tool_File.h"

namespace {

class Libraries final : public Source {
public:
    Libraries() : Source{ "swf" } { }

    void load(MySourceManager& manager, const SourceEntry& entry, const Done& done) override
    {
        if (!Swf::gpuRoot)
            Swf::init(Value(Class::named("LayerGpuManager"))["instance"]["LayerView"].to<Ref<Container>>());

        Text folder = entry.location ? entry.location : entry.name;
        if (!folder.contains("assets/") && !entry.isLocationWhole)
            folder = "assets/" + folder;
        const Text file = SourceEntry::inPackage(folder, entry.name);
        const char* picture = nullptr;
        for (const char* ending : { ".png", ".atf", ".jpg" })
            if (!picture && Tool_File::have文件(file + ending))
                picture = ending;
        if (!picture) {
            Config::Log({ "没有对应swf的图片：" + entry.name });
            return done(Result::Failed);
        }
        const Ref<AssetStore> store = make<AssetStore>();
        for (const char* ending : { ".bytes", ".xml", picture })
            store->enqueue(file + ending);
        const auto fail = [=](const Text& reason) {
            Config::Log({ entry.name + "加载失败，重新加载！" + reason });
            store->purge();
            done(Result::Damaged);
        };
        store->loadQueue(
            [=, manager = Ref(&manager)] {
                if (manager->isRetired())
                    return store->purge();
                try {
                    read(manager, entry, store, done);
                } catch (const Error& error) {
                    fail(error.what());
                }
            },
            [manager = Ref(&manager)](double share) { manager->tellProgress(share); }, fail);
    }

    void remove(MySourceManager& manager, const SourceEntry& entry) override
    {
        if (const Ref<Swf> library = manager.getSwf(entry.name))
            library->dispose(true);
        manager.Dic_swf->remove(entry.name);
    }

private:
    static void read(
        const Ref<MySourceManager>& manager, const SourceEntry& entry, const Ref<AssetStore>& store, const Done& done)
    {
        make<Swf>(store->getByteArray(entry.name), store, [=](const Ref<Swf>& library) {
            library->textureSmoothing = "bilinear";
            library->SwfName = entry.name;
            manager->Dic_swf->set(entry.name, library);
            done(Result::Loaded);
        });
    }
};

Libraries libraries;

} // namespace
