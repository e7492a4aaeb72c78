#include "engine/world/WorldSounds.h"

#include "engine/assets/QAssetManager.h"
#include "engine/base/Util.h"
#include "engine/world/AroundSoundPlayLogic.h"
#include "engine/world/QWorld.h"
#include "engine/world/WorldSprite.h"

WorldSounds::WorldSounds(QWorld& world) : m_world(world) { }
WorldSounds::~WorldSounds() = default;

void WorldSounds::beginSounds()
{
    m_onClip = whileAlive(
        &m_world, [this](const Value& sources, const Ref<QMovieClip>& clip) { addAroundSound(sources, clip); });
    Util::addAroundSound = m_onClip;
}

void WorldSounds::clearSounds()
{
    if (const Ref<AroundSoundPlayLogic> former = std::exchange(m_around, nullptr))
        former->dispose();
    m_ground.clear();
}

void WorldSounds::disposeSounds()
{
    clearSounds();
    if (Util::addAroundSound == m_onClip)
        Util::addAroundSound = nullptr;
    m_onClip = nullptr;
}

void WorldSounds::addAroundSound(const Value& sources, const Ref<QMovieClip>& clip)
{
    if (!m_around)
        m_around = make<AroundSoundPlayLogic>(Ref(&m_world));
    m_around->add(sources, clip);
}

bool WorldSounds::modifyAroundSoundObj(const Value& source, double) const { return m_around && m_around->has(source); }

void WorldSounds::flushSounds()
{
    if (m_around)
        m_around->play();
}

void WorldSounds::silence()
{
    if (m_around)
        m_around->silence();
}

// The ground

void WorldSounds::addFloorSoundArea(const Value& range)
{
    const auto isSame = [&](const Value& known) {
        return known["d"] == range["d"] && known["x"] == range["x"] && known["w"] == range["w"];
    };
    if (std::ranges::none_of(m_ground, isSame))
        m_ground.push_back(range);
}

void WorldSounds::playFloorSound(const Value& actionType, const Ref<QMovieClip>& clip)
{
    const auto* sprite = dynamic_cast<const WorldSprite*>(clip.get());
    const auto isUnder = [&](const Value& range) {
        if (range["line"].number() > 0 && (!sprite || sprite->line() != range["line"].integer()))
            return false;
        const Matrix place = range["d"].to<Ref<DisplayObject>>()->matrixTo(clip->parent().get());
        const double left = range["x"].number();
        return (place * Point{ left, 0 }).x < clip->x()
            && clip->x() < (place * Point{ left + range["w"].number(), 0 }).x;
    };
    const auto found = std::find_if(m_ground.rbegin(), m_ground.rend(), isUnder);
    const Value sound = found == m_ground.rend() ? m_world.mcObj["property"]["dfs"] : (*found)["id"];
    if (!sound.isAbsent())
        playFloorSoundFun(sound.text(), actionType, clip);
}

// The engine's common sounds have steps for some grounds: "石_走".
void WorldSounds::playFloorSoundFun(const Text& sound, const Value& actionType, const Ref<QMovieClip>&)
{
    const Text name = sound + "_" + actionType.toText();
    if (!QAssetManager::getInstance()->getLibObj("sounds")["sObj"][name].isAbsent())
        Util::playSound(name);
}
