// Texts, which mostly are JSON. The location is the path of the whole file.

#include "assets/MySourceManager.h"
#include "assets/VertionVo.h"
#include "object/console.h"
#include "shell/MyLoader.h"

namespace {

// Puts texts into the manager's `texts` under the entry's name. A stored version above 0 is tried
// first; if it yields no text, MyLoader reads the file at the location. Both ways end in the same
// `finish`, which decides the result.
class Texts final : public Source {
public:
    Texts() : Source{ "json" } { }

    void load(MySourceManager& manager, const SourceEntry& entry, const Done& done) override
    {
        // Without a text nothing is set, so an earlier one under this name stays, and the caller
        // gets Failed.
        const auto finish = [=, manager = Ref(&manager)](const Text& text) {
            if (text)
                manager->texts->set(entry.name, text);
            done(text ? Result::Loaded : Result::Failed);
        };
        if (VertionVo::instance && VertionVo::instance->getVertion(entry.name) > 0) {
            const Text stored = VertionVo::instance->getTXTSource(entry.name);
            const Text line = "使用网络版本JSON-->" + entry.name;
            Console::write(stored ? line + "：长度=" + Value(stored.length()).toText() : line + "失败！！");
            if (stored)
                return finish(stored);
        }
        make<MyLoader>(MyLoader::TypeString, SourceEntry::inPackage(nullptr, entry.location), finish);
    }

    void remove(MySourceManager& manager, const SourceEntry& entry) override { manager.texts->remove(entry.name); }
};

Texts texts;

} // namespace
