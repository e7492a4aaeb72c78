/*
 * Starts sounds and keeps an entry for each in `s_playing` until it ends. One shared timer looks
 * at the entries every 100 ms, moves their volumes and ends those that have reached their end; it
 * stops when no entry needs it. A channel that runs out by itself reports to `end`, which starts
 * the sound again or calls its function. Fades and ends are measured by the channel's position,
 * not by the clock.
 */
#include "engine/base/PlaySound.h"

#include "device/device.h"
#include "engine/base/tell.h"
#include "object/statics.h"
#include "shell/warn.h"

#include <cmath>

REFLECT(PlaySound, Object, playSound, play, stopSound, stop, stopAll, disposeSound, pauseAll, startAll, outAll,
    soundOut, outGroup, pauseGroup, startGroup, modifyVolumeScaleByGroup, SoundBaCatch, isClearByteArray);

Ref<Map> PlaySound::SoundBaCatch = dictionary();

// A restart only stops the sounds; the sounds that were read and the groups' scales stay. The
// other one empties these as well.
static const Statics sounds(Lifetime::Restart, [] { PlaySound::stopAll(); });
static const Statics statics(Lifetime::Run, [] {
    PlaySound::dispose();
    PlaySound::isClearByteArray = true;
});

struct PlaySound::Entry {
    struct Ramp {
        double volume; // The volume at the start.
        double change; // The volume's change from start to end.
        double start; // The sound's position, as `end` is.
        double end;
    };

    double time; // The moment when the sound began.
    Ref<QSound> s;
    int type;
    double volume; // The volume that was asked for.
    Text group;
    double startTime;
    double endTime;
    double eIn;
    double eOut;
    double _eOut = none; // The position where the fade-out begins.
    Function finRet;
    Ref<List> finArgas;
    Ref<QSoundChannel> sc = {};
    std::optional<Ramp> ramp = {};
    bool isPause = false;
    bool isLeaving = false; // It fades out, and counts as playing no more.
};

// A copy, so that a loop over it may end sounds or start new ones, which changes `s_playing`.
PlaySound::Entries PlaySound::newestFirst() { return { s_playing.rbegin(), s_playing.rend() }; }

bool PlaySound::isPlaying(const std::shared_ptr<Entry>& entry)
{
    return std::ranges::find(s_playing, entry) != s_playing.end();
}

double PlaySound::volumeOf(const Entry& entry)
{
    // A sound of volume 0.8 in a group with scale 0.5 gives 0.4. Without a group or a scale its
    // own volume holds.
    const auto scale = s_scales.find(entry.group.view());
    return scale == s_scales.end() || !entry.group ? entry.volume : entry.volume * scale->second;
}

// Beginning

Ref<QSoundChannel> PlaySound::playSound(const Ref<QSound>& sound, int type, double position, double volume,
    const Text& group, double startTime, double endTime, double eIn, double eOut, const Function& finRet,
    const Ref<List>& finArgas)
{
    if (!sound)
        return nullptr;
    const Entries playing = newestFirst();
    const auto same
        = std::ranges::find_if(playing, [&](const auto& entry) { return entry->s == sound && !entry->isLeaving; });
    // The running sound is turned into an endless one and keeps its volume, position and fades;
    // those of this call are not used.
    if (type == 1 && same != playing.end()) {
        (*same)->type = 1;
        return (*same)->sc;
    }
    // If the group already plays this sound, it goes on and its channel is given. Others of the
    // group fade out within a second while the new one begins.
    if (type == 3 && group)
        for (const auto& entry : playing)
            if (entry->group == group && !entry->isLeaving) {
                if (entry->s == sound)
                    return entry->sc;
                fadeOut(*entry, 1000);
            }
    const double now = Device::current().runningTime();
    if (same != playing.end() && now - (*same)->time < 50)
        return nullptr;

    const auto entry = std::make_shared<Entry>(Entry{ .time = now,
        .s = sound,
        .type = type,
        .volume = volume,
        .group = group,
        .startTime = std::isnan(startTime) ? 0 : startTime,
        .endTime = endTime,
        .eIn = eIn,
        .eOut = eOut,
        .finRet = finRet,
        .finArgas = finArgas });
    // With an end at 10000 and a fade of 2000 the fade begins at 8000. Without an end the sound's
    // length takes its place.
    if (!std::isnan(eOut))
        entry->_eOut = std::max(0.0, (std::isnan(endTime) ? sound->length() : endTime) - eOut);
    // A sound that fades in begins silent, and `advance` raises it. The entry holds the channel
    // and the channel holds this function, so a strong pointer here would keep both alive for
    // ever.
    entry->sc = make<QSoundChannel>(sound, position != 0 && !std::isnan(position) ? position : entry->startTime,
        std::isnan(eIn) ? volumeOf(*entry) : 0, [weak = std::weak_ptr(entry)] {
            if (const auto ended = weak.lock())
                end(ended);
        });
    s_playing.push_back(entry);
    // Without an end or a fade there is nothing to watch: the channel itself tells when it is
    // over.
    if (!std::isnan(endTime) || !std::isnan(eIn) || !std::isnan(eOut))
        startTimer();
    return entry->sc;
}

Ref<QSoundChannel> PlaySound::play(const Ref<Bytes>& mp3, double position, int type, double volume, const Text& group,
    double startTime, double endTime, double eIn, double eOut)
{
    return playSound(soundOf(mp3), type, position, volume, group, startTime, endTime, eIn, eOut);
}

Ref<QSound> PlaySound::soundOf(const Ref<Bytes>& mp3)
{
    if (!mp3)
        return nullptr;
    // The key is the object, not its content, so it still finds the sound after the data has been
    // freed. Bytes that fail to load are not entered, and the next call tries them again.
    if (!SoundBaCatch->has(mp3)) {
        try {
            SoundBaCatch->set(mp3, make<QSound>(Device::current().mixer().load(mp3->data)));
            if (isClearByteArray)
                mp3->data = {};
        } catch (const Error& error) {
            warn({ error.what() });
        }
    }
    return SoundBaCatch->get(mp3).as<QSound>();
}

// Ending

void PlaySound::end(const std::shared_ptr<Entry>& entry)
{
    // The timer and the channel can both report the same end. Only the first finds the entry, so
    // the sound is repeated or its function called just once.
    if (std::erase(s_playing, entry) == 0)
        return;
    entry->sc->stop();
    // The entry is out of the list by now; otherwise `playSound` would find it and give back its
    // stopped channel. The new round begins at `startTime` without fades, and takes the function
    // along for the final end.
    if (entry->type == 1 || (entry->type == 3 && entry->group == "bg"))
        playSound(entry->s, entry->type, 0, entry->volume, entry->group, entry->startTime, entry->endTime, none, none,
            entry->finRet, entry->finArgas);
    else
        finish(*entry);
}

void PlaySound::finish(const Entry& entry)
{
    tell(entry.finRet, entry.finArgas ? Arguments(std::span<const Value>(entry.finArgas->items)) : Arguments());
}

double PlaySound::stopSound(const Ref<QSound>& sound)
{
    double position = 0;
    // This goes past `end`, so endless sounds do not begin again. The erasing is checked because a
    // function called by `finish` may have stopped a later entry of this copy. Of several
    // channels, the oldest gives the position.
    for (const auto& entry : newestFirst())
        if (sound && entry->s == sound && std::erase(s_playing, entry) > 0) {
            entry->sc->stop();
            position = entry->sc->position();
            finish(*entry);
        }
    return position;
}

double PlaySound::stop(const Ref<Bytes>& mp3) { return stopSound(SoundBaCatch->get(mp3).as<QSound>()); }

void PlaySound::stopAll()
{
    // The list is emptied first: if stopping sets off `end`, that finds no entry and calls no
    // function.
    for (const auto& entry : std::exchange(s_playing, {}))
        entry->sc->stop();
    s_timer.stop();
}

void PlaySound::disposeSound(const Ref<Bytes>& mp3) { SoundBaCatch->remove(mp3); }

void PlaySound::dispose()
{
    stopAll();
    SoundBaCatch->clear();
    s_scales.clear();
    s_isPaused = false;
}

void PlaySound::fadeOut(Entry& entry, double time)
{
    const double position = entry.sc->position();
    entry.type = 0; // The sound does not begin again.
    entry.isLeaving = true;
    entry._eOut = position;
    // At 3000 of 3500 a fade of 1000 is cut to 500, so that it is complete when the sound is over.
    // From then on the timer carries it out and ends the sound.
    entry.endTime = std::min(position + time, entry.s->length());
    entry.eOut = entry.endTime - position;
    startTimer();
}

void PlaySound::soundOut(const Ref<QSoundChannel>& channel, double time)
{
    for (const auto& entry : newestFirst())
        if (entry->sc == channel)
            return fadeOut(*entry, time);
}

void PlaySound::outGroup(const Text& group, double time)
{
    for (const auto& entry : newestFirst())
        if (entry->group == group)
            fadeOut(*entry, time);
}

// Pausing

void PlaySound::pauseAll()
{
    s_isPaused = true;
    for (const auto& entry : s_playing)
        entry->sc->stop();
}

void PlaySound::startAll()
{
    s_isPaused = false;
    // Sounds that `pauseGroup` has stopped stay silent until `startGroup`.
    for (const auto& entry : s_playing)
        if (!entry->isPause)
            entry->sc->resume();
}

void PlaySound::pauseGroup(const Text& group)
{
    for (const auto& entry : s_playing)
        if (entry->group == group) {
            entry->isPause = true;
            entry->sc->stop();
        }
}

void PlaySound::startGroup(const Text& group)
{
    for (const auto& entry : s_playing)
        if (entry->group == group && std::exchange(entry->isPause, false))
            entry->sc->resume();
}

// Changes while sounds play

static double rounded(double number) { return std::round(number * 100) / 100; }

void PlaySound::modifyVolumeScaleByGroup(const Text& group, double scale, double time)
{
    if (std::isnan(scale))
        s_scales.erase(group.string());
    else
        s_scales[group.string()] = scale;
    for (const auto& entry : s_playing)
        if (entry->group == group && entry->type != 0) {
            const double volume = entry->sc->volume(), position = entry->sc->position();
            // From 0.8 to a new 0.4 the change is -0.4, spread over `time` of the sound's
            // position. Without a time, start and end are equal, and the next tick sets the new
            // volume at once.
            entry->ramp = { volume, rounded(volumeOf(*entry) - volume), position,
                std::min(position + (std::isnan(time) ? 0 : time), entry->s->length()) };
        }
    startTimer();
}

void PlaySound::startTimer()
{
    if (!s_timer)
        s_timer = Device::current().every(100, [] { tick(); });
}

void PlaySound::tick()
{
    if (s_isPaused)
        return;
    bool isNeeded = false;
    for (const auto& entry : newestFirst())
        if (isPlaying(entry)) // The end of another one may have ended it.
            isNeeded |= advance(entry);
    if (!isNeeded)
        s_timer.stop();
}

// True while the sound has to be looked at again.
bool PlaySound::advance(const std::shared_ptr<Entry>& entry)
{
    const double position = entry->sc->position(), volume = volumeOf(*entry);
    // Without an end this compares with NaN and is false. It also comes before the fade-out's
    // division, which a fade begun at the very end would make a division by zero.
    if (position >= entry->endTime) {
        end(entry);
        return true;
    }
    bool isNeeded = !std::isnan(entry->endTime);
    // The ramp comes first, so a fade that is under way overwrites its volume below.
    if (const auto ramp = entry->ramp) {
        isNeeded = true;
        const bool isInside = position >= ramp->start && position < ramp->end;
        const double share = isInside ? (position - ramp->start) / (ramp->end - ramp->start) : 1;
        entry->sc->volume(rounded(ramp->volume + share * ramp->change));
        if (!isInside)
            entry->ramp.reset();
    }
    const bool isFadingOut = position > entry->_eOut;
    if (!std::isnan(entry->eOut)) {
        isNeeded = true;
        // With volume 0.8 and a fade of 2000 from 8000, position 9000 gives 0.4.
        if (isFadingOut)
            entry->sc->volume(std::max(0.0, volume - (position - entry->_eOut) / entry->eOut * volume));
    }
    if (!std::isnan(entry->eIn) && !isFadingOut) {
        isNeeded = true;
        const double played = std::max(0.0, position - entry->startTime);
        const bool isOver = played >= entry->eIn;
        entry->sc->volume(isOver ? volume : played / entry->eIn * volume);
        // Once it is over, the fade-in must not set the volume again, or it would undo later
        // ramps, and the timer would never rest.
        if (isOver)
            entry->eIn = none;
    }
    return isNeeded;
}
