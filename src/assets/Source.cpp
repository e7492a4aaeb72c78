#include "assets/Source.h"

#include "assets/MySourceManager.h"

#include <map>

static std::map<std::string, Source*, std::less<>>& known()
{
    static std::map<std::string, Source*, std::less<>> sources; // Sources register before main().
    return sources;
}

SourceEntry::SourceEntry(const Value& entry)
    : name(entry[0].text()),
      type(entry[1].text()),
      location(entry[2].text()),
      isLocationWhole(entry[3])
{
}

Text SourceEntry::inPackage(Text folder, const Text& file)
{
    if (!folder.isEmpty() && !folder.endsWith("/"))
        folder += "/";
    const Text& main = MySourceManager::DirMain;
    return main.isEmpty() ? folder + file : main + "/" + folder + file;
}

Source::Source(std::initializer_list<const char*> types)
{
    for (const char* type : types)
        known()[type] = this;
}

Source* Source::of(const Text& type)
{
    const auto found = known().find(type.view());
    return found != known().end() ? found->second : nullptr;
}

Ref<SwfSprite> Source::createClip(const SourceEntry&, const Text&) { return nullptr; }
