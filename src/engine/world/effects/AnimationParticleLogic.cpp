/*
 * Fills a rectangle with clips drawn at random from a list and keeps them drifting. The area
 * record is first read into kinds, ranges and sides, and only then are the particles made, since
 * making one draws on all three. From then on the display clock drives it: each frame moves the
 * particles by their speeds, and one that has passed the exit side is placed anew at the entry
 * side, or disposed of when there are too many.
 */
#include "engine/world/effects/AnimationParticleLogic.h"

#include "display/stage.h"
#include "engine/assets/QAssetManager.h"
#include "engine/movie/QMovieClip.h"
#include "object/random.h"
#include "shell/Config.h"
#include "shell/warn.h"

REFLECT(AnimationParticleLogic, Sprite, mostParticles, start, stop, pnum, mins, maxs, xminp, xmaxp, yminp, ymaxp);

static Text sideOf(const Value& side, const char* usual) { return side.isAbsent() ? Text(usual) : side.toText(); }

void AnimationParticleLogic::construct(const Value& area, const Value& library)
{
    touchable(false);
    name = area["id"].text();
    m_size = { area["w"].number(), area["h"].number() };
    m_entry = sideOf(area["initP"], "d");
    m_exit = sideOf(area["dp"], "u");
    // A full-width semicolon separates as well: "a；b:lib" gives "a" from the given library and "b"
    // from "lib".
    const Value items = Value(area["oi"].text().replaced("；", ";")).call("split", { ";" });
    for (const Value& kind : items.as<List>()->items) {
        const Ref<List> parts = kind.call("split", { ":" }).to<Ref<List>>();
        const Value other = parts->length() > 1 ? QAssetManager::libraryOf(parts->at(1)) : library;
        // Clips the library does not know are dropped, so m_kinds may end up empty.
        if (!other["mcObjs"][parts->at(0)].isAbsent())
            m_kinds.push_back({ other, parts->at(0).text() });
    }
    // Keys that name a settable member are passed to it, and others are ignored. pnum has to wait:
    // it makes the particles, which need the ranges that this loop may not have set yet.
    for (const auto& [key, value] : *area.as<Map>())
        if (const Member* member = key == "pnum" ? nullptr : objectClass().find(key.toText()); member && member->set)
            member->set(this, value);
    // Has to be set before pnum(), which uses it for the particles it adds and then clears it, so
    // that later ones come in from the side.
    m_isSpread = static_cast<bool>(area["ia"]);
    pnum(area["pnum"].integer());
    if (Config::NowGpu)
        Config::NowGpu->clock->add(this);
}

void AnimationParticleLogic::dispose()
{
    if (Config::NowGpu)
        Config::NowGpu->clock->remove(this);
    m_particles.clear();
    Sprite::dispose();
    retire();
}

// Ranges

double AnimationParticleLogic::Range::draw(double usualLeast, double usualGreatest) const
{
    // With one end missing the range is a single value: least 2 alone always gives 2. The ends may
    // be swapped: 5 and 3 draw from 3 up to 5.
    const bool hasNone = std::isnan(least) && std::isnan(greatest);
    const double from = hasNone ? usualLeast : std::isnan(least) ? greatest : least;
    const double to = hasNone ? usualGreatest : std::isnan(greatest) ? least : greatest;
    return std::min(from, to) + std::abs(to - from) * Random::next();
}

// A new scale shows when a particle is next placed; new speeds, below, reach those already
// drifting.
void AnimationParticleLogic::mins(double scale) { m_scale.least = scale; }
void AnimationParticleLogic::maxs(double scale) { m_scale.greatest = scale; }

void AnimationParticleLogic::xminp(double speed)
{
    m_speedX.least = speed;
    drawSpeeds();
}

void AnimationParticleLogic::xmaxp(double speed)
{
    m_speedX.greatest = speed;
    drawSpeeds();
}

void AnimationParticleLogic::yminp(double speed)
{
    m_speedY.least = speed;
    drawSpeeds();
}

void AnimationParticleLogic::ymaxp(double speed)
{
    m_speedY.greatest = speed;
    drawSpeeds();
}

void AnimationParticleLogic::drawSpeeds()
{
    for (Particle& particle : m_particles)
        particle.speed = { m_speedX.draw(0, 0), m_speedY.draw(0, 0) };
}

// Particles

void AnimationParticleLogic::pnum(int count)
{
    constexpr int usual = 100;
    if (count > mostParticles)
        warn({ name, "has too many particles:", count });
    // Zero or less means the usual 100, and 1500 is cut to 1000.
    m_count = count > 0 ? std::min(count, mostParticles) : usual;
    // Only adds; a surplus is left to advanceTime(). Without any kinds the loop would have nothing
    // to add and add() nothing to choose from.
    while (static_cast<int>(m_particles.size()) < m_count && !m_kinds.empty())
        add();
    m_isSpread = false;
}

void AnimationParticleLogic::add()
{
    const Kind& kind = m_kinds[static_cast<std::size_t>(Random::next() * static_cast<double>(m_kinds.size()))];
    const Ref<QMovieClip> clip = make<QMovieClip>(kind.library, kind.clip);
    addChild(clip);
    clip->play();
    m_particles.push_back({ clip, {} });
    place(m_particles.back(), m_isSpread);
}

void AnimationParticleLogic::place(Particle& particle, bool isAnywhere)
{
    QMovieClip& clip = *particle.clip;
    // The scale comes first, as the width and height asked for below depend on it.
    clip.scale(m_scale.draw(0.3, 1));
    particle.speed = { m_speedX.draw(0, 0), m_speedY.draw(0, 0) };
    const Point place{ Random::next() * m_size.x, Random::next() * m_size.y };
    if (isAnywhere || m_entry == "d" || m_entry == "u")
        clip.x(place.x);
    if (isAnywhere || m_entry == "l" || m_entry == "r")
        clip.y(place.y);
    if (isAnywhere)
        return;
    // Random along the side, fixed across it: with "d", an area 400 high and a clip 30 high, y is
    // 370.
    if (m_entry == "d" || m_entry == "u")
        clip.y(m_entry == "d" ? m_size.y - clip.height() : 0);
    if (m_entry == "l" || m_entry == "r")
        clip.x(m_entry == "r" ? m_size.x - clip.width() : 0);
}

// A size is only asked for where it matters: it is measured anew each time.
bool AnimationParticleLogic::hasLeft(const Particle& particle) const
{
    const QMovieClip& clip = *particle.clip;
    // At the top and left the clip's far edge has to be out too: at y -20 a clip 30 high still
    // shows 10.
    if (m_exit == "u")
        return clip.y() < 0 && clip.y() + clip.height() < 0;
    if (m_exit == "l")
        return clip.x() < 0 && clip.x() + clip.width() < 0;
    return m_exit == "d" ? clip.y() > m_size.y : m_exit == "r" && clip.x() > m_size.x;
}

void AnimationParticleLogic::advanceTime(double)
{
    if (m_isStopped)
        return;
    // With 12 particles and a count of 10, the first two to leave are disposed of and the rest
    // come back.
    int tooMany = static_cast<int>(m_particles.size()) - m_count;
    std::erase_if(m_particles, [&](Particle& particle) {
        particle.clip->x(particle.clip->x() + particle.speed.x);
        particle.clip->y(particle.clip->y() + particle.speed.y);
        if (!hasLeft(particle))
            return false;
        if (tooMany-- > 0) {
            particle.clip->dispose();
            return true;
        }
        place(particle, false);
        return false;
    });
}
