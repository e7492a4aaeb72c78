// One way to load what entries of some types name. Each has a file in source/, whose one static object makes its types
// known; a type that none knows is skipped.

#pragma once

#include "object/list.h"

#include <functional>
#include <initializer_list>

class MySourceManager;
class SwfSprite;

struct SourceEntry {
    explicit SourceEntry(const Value& entry);

    static Text inPackage(Text folder, const Text& file); // A path in the package.

    Text name;
    Text type;
    Text location; // Null when it is where the type has its files.
    bool isLocationWhole; // True: the location stands as it is, without "assets/".
};

class Source {
public:
    enum class Result {
        Loaded,
        Failed, // The entry is skipped, and a later request tries it again.
        Damaged, // The entry is skipped likewise, but only after some more tries.
    };
    using Done = std::function<void(Result)>; // May be called before load() returns.

    static Source* of(const Text& type); // Null for a type that nobody knows.

    virtual void load(MySourceManager&, const SourceEntry&, const Done&) = 0;
    virtual void remove(MySourceManager&, const SourceEntry&) = 0;
    virtual Ref<SwfSprite> createClip(const SourceEntry& library, const Text& clip); // Null unless it has clips.

protected:
    explicit Source(std::initializer_list<const char*> types);
    ~Source() = default;
};
