#include "engine/world/AroundSoundPlayLogic.h"

#include "display/stage.h"
#include "engine/assets/QAssetManager.h"
#include "engine/base/QSetTimeout.h"
#include "engine/base/Util.h"
#include "engine/movie/QMovieClip.h"
#include "engine/world/MutilePersonCamera.h"
#include "engine/world/QWorld.h"

REFLECT(AroundSoundPlayLogic, Object, add, has, play);

void AroundSoundPlayLogic::construct(const Ref<QWorld>& world) { m_world = world; }

void AroundSoundPlayLogic::dispose()
{
    silence();
    m_entries.clear();
    retire();
}

void AroundSoundPlayLogic::silence()
{
    for (const EntryRef& entry : m_entries)
        silenceOne(*entry);
}

void AroundSoundPlayLogic::silenceOne(Entry& entry)
{
    if (const Ref<QSoundChannel> channel = std::exchange(entry.channel, nullptr)) {
        entry.silentAt = channel->position();
        entry.silentSince = engineTime();
        PlaySound::soundOut(channel, 100);
    }
}

// Sources

bool AroundSoundPlayLogic::has(const Value& source) const
{
    return std::ranges::any_of(m_entries, [&](const EntryRef& entry) { return entry->source == source; });
}

// Clips of one symbol share their records. A clip that goes on plays its counted sounds each time it comes to them.
void AroundSoundPlayLogic::add(const Value& sources, const Ref<QMovieClip>& clip)
{
    const auto* all = sources.as<List>();
    for (int index = all ? all->length() : 0; index-- > 0;) {
        const Value& source = all->at(index);
        const bool isOnce = clip->totalFrame() <= 1 || source["num"] == Value(0);
        const auto isSame = [&](const EntryRef& entry) { return entry->source == source && entry->clip == clip; };
        if (!isOnce || std::ranges::none_of(m_entries, isSame))
            m_entries.push_back(std::make_shared<Entry>(Entry{ source, clip }));
    }
}

// Hearing

Point AroundSoundPlayLogic::listener() const
{
    const Ref<MutilePersonCamera> followed = m_world->followDisplay;
    if (!followed || !followed->followDisplay)
        return m_world->cl->cameraPoint();
    return { followed->x(), followed->y() - followed->followDisplay->height() };
}

void AroundSoundPlayLogic::play()
{
    if (m_entries.empty() || !m_world->cl)
        return;
    const Ref<AroundSoundPlayLogic> kept = this;
    const Point ear = listener();
    for (const EntryRef& entry : std::vector(m_entries)) {
        if (entry->clip->stage())
            playOne(entry, ear);
        else
            silenceOne(*entry);
    }
    std::erase_if(m_entries, [](const EntryRef& entry) {
        return !entry->clip->stage() || (entry->isOver && entry->clip->totalFrame() > 1);
    });
}

bool AroundSoundPlayLogic::isThere(Entry& entry)
{
    if (entry.sound)
        return true;
    const Text name = entry.source["name"].text(), library = entry.source["lib"].text();
    const Text chosen = library.isEmpty() ? Text("sounds") : library;
    const Value sounds = QAssetManager::getInstance()->getLibObj(chosen);
    if (entry.missedIn == sounds)
        return false;
    entry.sound = Util::getSound(name, chosen);
    if (!entry.sound)
        entry.missedIn = sounds;
    return static_cast<bool>(entry.sound);
}

void AroundSoundPlayLogic::playOne(const EntryRef& entry, const Point& ear)
{
    if (entry->isOver || !isThere(*entry))
        return;
    const Value& source = entry->source;
    const Matrix toFloor = entry->clip->matrixTo(m_world->floorSp.get());
    const Point place = toFloor * Point{ source["x"].number(), source["y"].number() };
    const auto reach = [&](const char* key) { return std::abs(toFloor.a * source[key].number()); };
    const double distance = (place - ear).length(), full = reach("r1"), whole = reach("r2");
    const double volume = source["volume"].isAbsent() ? 1 : source["volume"].number();
    const bool hasSide = source["iap"].isAbsent() || source["iap"];
    const double near = distance < full ? volume
        : distance < whole              ? volume * (1 - (distance - full) / (whole - full))
                                        : 0;
    const double far = hasSide && distance < whole ? volume * 0.75 * (1 - distance / whole) : 0;
    if (near <= 0 && far <= 0) {
        silenceOne(*entry);
        if (std::isnan(entry->silentSince))
            entry->silentSince = engineTime();
        return;
    }
    if (!entry->channel && !start(entry))
        return;
    entry->channel->volume(hasSide ? 1 : near);
    const double left = place.x < ear.x ? near : far, right = place.x < ear.x ? far : near;
    if (hasSide)
        entry->channel->balance(left, right, left, right);
}

bool AroundSoundPlayLogic::start(const EntryRef& entry)
{
    double position = entry->silentAt;
    if (!std::isnan(entry->silentSince)) {
        position += engineTime() - entry->silentSince;
        const double passed = std::floor(position / entry->sound->length());
        if (entry->times() != 0 && passed + 1 + entry->played > entry->times()) {
            entry->isOver = true;
            return false;
        }
        position -= passed * entry->sound->length();
    }
    // Another source may have begun the same sound just now; then this one begins a little later.
    entry->channel = PlaySound::playSound(entry->sound, 0, position, 0, nullptr, PlaySound::none, PlaySound::none,
        PlaySound::none, PlaySound::none, whileAlive(this, [this, entry] { onEnd(entry); }));
    if (!entry->channel)
        return false;
    entry->silentSince = Entry::none;
    entry->silentAt = 0;
    return true;
}

void AroundSoundPlayLogic::onEnd(const EntryRef& entry)
{
    if (!std::exchange(entry->channel, nullptr))
        return;
    entry->isOver = entry->times() != 0 && ++entry->played >= entry->times();
    if (!entry->isOver)
        playOne(entry, listener());
}
