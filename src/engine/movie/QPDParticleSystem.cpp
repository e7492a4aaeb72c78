/*
 * Runs a particle emitter that exists only while the node is on the stage. construct() finds the
 * definition by name, the two stage events create and end the emitter, and start() and stop()
 * switch it in between. Place and angle aren't given to the node but kept in m_place and m_angle
 * and passed to the emitter, which is why particles already in the air don't move along. Changes
 * wait for a short timer, after which place() lets the emitter glide there.
 */
#include "engine/movie/QPDParticleSystem.h"

#include "device/device.h"
#include "display/stage.h"
#include "display/tween.h"
#include "engine/assets/QAssetManager.h"
#include "shell/Config.h"

REFLECT(QPDParticleSystem, Sprite, start, stop, libObj, img_depth, displayLibName, readonly(displaySrcLibName),
    setDisplayLinkName, op);

void QPDParticleSystem::construct(const Value& library, const Text& mcName)
{
    static constexpr std::string_view mark = "粒子_";
    const std::string_view whole = mcName.view();
    const std::size_t found = whole.find(mark);
    std::string_view definition = found != whole.npos ? whole.substr(found + mark.size()) : std::string_view();
    libObj = library;
    // With "粒子_lib_fire_2" the library becomes that of "lib" and the definition "fire"; what
    // follows the next "_" is dropped. "粒子_fire" has no further "_" and is looked up in the
    // library that was passed.
    if (const std::size_t cut = definition.find('_'); cut != definition.npos) {
        libObj = QAssetManager::getInstance()->getLibObj(definition.substr(0, cut));
        definition.remove_prefix(cut + 1);
        definition = definition.substr(0, definition.find('_'));
    }
    m_definition = libObj["pObj"].get(definition);
    // Returning here leaves out the stage listeners, so entering the stage creates nothing.
    if (m_definition["xml"].isAbsent()) {
        libObj = nullptr;
        return;
    }
    if (!m_definition["t"].as<Texture>())
        m_definition.set("t", textureOf(libObj, m_definition["imgName"].text()));
    addEventListener(Event::ADDED_TO_STAGE, bind<&QPDParticleSystem::enter>(this));
    addEventListener(Event::REMOVED_FROM_STAGE, bind<&QPDParticleSystem::leave>(this));
}

void QPDParticleSystem::dispose()
{
    end();
    Sprite::dispose();
}

void QPDParticleSystem::enter()
{
    // A system that was stopped stays empty when it comes back to the stage, until start() is
    // called.
    if (!m_isStopped)
        create();
}

void QPDParticleSystem::leave() { end(); }

void QPDParticleSystem::create()
{
    const Ref<Texture> texture = m_definition["t"].as<Texture>();
    // start() can come before the node is on the stage. Nothing is made then, and enter() does it
    // later.
    if (m_emitter || !texture || !stage())
        return;
    m_emitter = make<ParticleSystem>(m_definition["xml"], texture);
    addChild(m_emitter);
    m_emitter->start();
    Config::NowGpu->clock->add(m_emitter);
    // Makes the place() below set the emitter down at once instead of letting it glide in from the
    // origin.
    m_isNew = true;
    place();
}

void QPDParticleSystem::end()
{
    // Both timers are cleared even without an emitter, so neither can fire after the end.
    m_ending = {};
    m_moving = {};
    // The field is empty before the emitter is taken apart, so a second end() on the way finds
    // nothing to do.
    const Ref<ParticleSystem> emitter = std::exchange(m_emitter, nullptr);
    if (!emitter)
        return;
    if (Config::NowGpu) {
        Config::NowGpu->clock->remove(emitter);
        Config::NowGpu->clock->removeTweens(emitter);
    }
    emitter->removeFromParent(true);
}

void QPDParticleSystem::start()
{
    if (!std::exchange(m_isStopped, false))
        return;
    // Calls off the end that stop() has planned, so an emitter whose last particles are still
    // flying simply goes on.
    m_ending = {};
    if (m_emitter)
        m_emitter->start();
    else
        create();
}

void QPDParticleSystem::stop()
{
    if (std::exchange(m_isStopped, true) || !m_emitter)
        return;
    m_emitter->stop();
    m_ending = Device::current().after(3000, [this] { end(); });
}

void QPDParticleSystem::x(double x)
{
    // Writing the value that is already there plans no move.
    if (std::exchange(m_place.x, x) != x)
        move();
}

void QPDParticleSystem::y(double y)
{
    if (std::exchange(m_place.y, y) != y)
        move();
}

void QPDParticleSystem::rotation(double angle)
{
    if (std::exchange(m_angle, angle) != angle)
        move();
}

void QPDParticleSystem::scaleX(double scale)
{
    Sprite::scaleX(scale);
    // The emitter lies inside the scaled node, so its coordinate is divided by the scale: at 100
    // with a scale of 2 it gets 50, which shows at 100 again. A scale of 0 leaves it where it is.
    if (m_emitter && scale != 0)
        m_emitter->emitterX = m_place.x / scale;
}

void QPDParticleSystem::scaleY(double scale)
{
    Sprite::scaleY(scale);
    if (m_emitter && scale != 0)
        m_emitter->emitterY = m_place.y / scale;
}

// One move for all that is written together.
void QPDParticleSystem::move()
{
    // A pending timer serves later writes as well, since place() reads the values only when it
    // runs and then clears the timer.
    if (m_emitter && !m_moving)
        m_moving = Device::current().after(1, [this] { place(); });
}

void QPDParticleSystem::place()
{
    m_moving = {};
    if (!m_emitter)
        return;
    const double x = m_place.x / (scaleX() != 0 ? scaleX() : 1), y = m_place.y / (scaleY() != 0 ? scaleY() : 1);
    if (std::exchange(m_isNew, false)) {
        m_emitter->emitterX = x;
        m_emitter->emitterY = y;
        m_emitter->emitAngle = m_angle;
        return;
    }
    // Later changes take 0.1 seconds, so the trail of particles has no gaps where the clip jumps
    // from frame to frame.
    const Ref<Tween> glide = make<Tween>(m_emitter, 0.1);
    glide->animate("emitterX", x);
    glide->animate("emitterY", y);
    glide->animate("emitAngle", m_angle);
    Config::NowGpu->clock->add(glide);
}
