// Plays the sounds that come from places in a world: louder as the listener comes nearer, and from his left or right.
// Out of hearing a sound goes on in silence: who comes back hears it where it would be by then.

#pragma once

#include "display/geometry.h"
#include "engine/base/QSound.h"

#include <optional>
#include <vector>

class QMovieClip;
class QWorld;

class AroundSoundPlayLogic final : public Object {
public:
    void construct(const Ref<QWorld>& world);
    void dispose();

    // The sources of a frame: { name, lib: the sounds' library, x, y, r1: the reach at full volume, r2: the whole
    // reach, num: 0 for endless, volume, iap: false if it has no side }.
    void add(const Value& sources, const Ref<QMovieClip>& clip);
    bool has(const Value& source) const;
    void play(); // Once a frame.
    void silence();

private:
    struct Entry {
        Value source;
        Ref<QMovieClip> clip;
        Ref<QSound> sound = nullptr;
        Ref<QSoundChannel> channel = nullptr;
        int played = 0; // How often it was heard to its end.
        double silentSince = none; // Not a number while it plays.
        double silentAt = 0; // Where in the sound it was then.
        std::optional<Value> missedIn = std::nullopt; // The library that has no such sound, or null: somebody was told.
        bool isOver = false; // A still clip tells of its sounds in each frame; they come once.

        static constexpr double none = std::numeric_limits<double>::quiet_NaN();
        int times() const { return source["num"].isAbsent() ? 1 : source["num"].integer(); }
    };
    using EntryRef = std::shared_ptr<Entry>;

    Point listener() const;
    bool isThere(Entry&);
    void playOne(const EntryRef&, const Point& listener);
    bool start(const EntryRef&);
    void onEnd(const EntryRef&);
    static void silenceOne(Entry&);

    Ref<QWorld> m_world;
    std::vector<EntryRef> m_entries;
};

template <>
Class& classOf<AroundSoundPlayLogic>();
