// Sounds, which the sound manager keeps.

#include "assets/MySourceManager.h"
#include "object/console.h"
#include "shell/Config.h"
#include "shell/SoundManagerMy.h"

namespace {

// Hands sounds to the sound manager and has it remove them again. With Config::isLowphone set, a
// load answers Failed at once and adds nothing; otherwise `done` reports Loaded when addSounds
// calls back.
class Sounds final : public Source {
public:
    Sounds() : Source{ "mp3", "wav" } { }

    void load(MySourceManager&, const SourceEntry& entry, const Done& done) override
    {
        if (Config::isLowphone)
            return done(Result::Failed);
        const Text folder = SourceEntry::inPackage(entry.location, "");
        SoundManagerMy::getInstance()->addSounds(
            list({ list({ entry.name, folder }) }), [done] { done(Result::Loaded); });
    }

    void remove(MySourceManager&, const SourceEntry& entry) override
    {
        Console::write("删除" + entry.name);
        // Without a sound manager there is nothing to remove, so the instance is tested first.
        if (SoundManagerMy::instance)
            SoundManagerMy::instance->removeSound(SourceEntry::inPackage(entry.location, entry.name));
    }
};

Sounds sounds;

} // namespace
