// Plays the sounds of engine clips: with fades, ends and groups that grow louder and softer together.
//
// Milliseconds, and volumes from 0 to 1. What is not given is not a number. The type says what becomes of a sound:
// 0 and 2 play once, and 0 keeps out of its group's changes of volume; 1 plays on and on, and only once at a time;
// 3 takes the place of what its group plays, and plays on and on in the group "bg".

#pragma once

#include "device/timers.h"
#include "engine/base/QSound.h"
#include "object/bytes.h"

#include <limits>
#include <map>
#include <optional>

class PlaySound final : public Object {
public:
    static constexpr double none = std::numeric_limits<double>::quiet_NaN();

    // Gives the channel, or null when nothing begins: a sound begins at most once in 50 ms. `finRet` gets
    // `finArgas` when it has ended for good.
    static Ref<QSoundChannel> playSound(const Ref<QSound>& sound, int type = 0, double position = 0, double volume = 1,
        const Text& group = nullptr, double startTime = none, double endTime = none, double eIn = none,
        double eOut = none, const Function& finRet = nullptr, const Ref<List>& finArgas = nullptr);
    static Ref<QSoundChannel> play(const Ref<Bytes>& mp3, double position = 0, int type = 0, double volume = 1,
        const Text& group = nullptr, double startTime = none, double endTime = none, double eIn = none,
        double eOut = none);

    static Ref<QSound> soundOf(const Ref<Bytes>& mp3); // Null when the bytes are no sound.

    static double stopSound(const Ref<QSound>& sound); // Gives where it was, and calls its functions.
    static double stop(const Ref<Bytes>& mp3);
    static void stopAll(); // Stops all sounds without calling their functions.
    static void disposeSound(const Ref<Bytes>& mp3); // Forgets it; it plays on.
    static void dispose();

    static void pauseAll();
    static void startAll();
    static void outAll() { }
    static void soundOut(const Ref<QSoundChannel>& channel, double time); // Fades out and ends.
    static void outGroup(const Text& group, double time = 1000);
    static void pauseGroup(const Text& group);
    static void startGroup(const Text& group);
    static void modifyVolumeScaleByGroup(const Text& group, double scale, double time = none); // Later sounds, too.

    static Ref<Map> SoundBaCatch; // Sounds by the bytes that they were read from.
    static inline bool isClearByteArray = true; // Bytes that were read are freed. They still stand for their sound.

private:
    struct Entry;
    using Entries = std::vector<std::shared_ptr<Entry>>;

    static Entries newestFirst();
    static bool isPlaying(const std::shared_ptr<Entry>&);
    static double volumeOf(const Entry&);
    static void end(const std::shared_ptr<Entry>&);
    static void finish(const Entry&);
    static void fadeOut(Entry&, double time);
    static void startTimer();
    static void tick();
    static bool advance(const std::shared_ptr<Entry>&);

    static inline Entries s_playing; // The oldest first.
    static inline std::map<std::string, double, std::less<>> s_scales; // The groups' volume scales.
    static inline bool s_isPaused = false;
    static inline Timer s_timer;
};

template <>
Class& classOf<PlaySound>();
