#include "engine/sprites/QMoveLogic.h"

#include "device/device.h"
#include "display/stage.h"
#include "engine/base/tell.h"
#include "engine/sprites/QGameSprite.h"
#include "object/statics.h"
#include "shell/Config.h"

REFLECT(QMoveLogic, Object, gcfps, setMovie, setMoveObj, setS_xy, endS_xy, stopMove, stop, play, getCurrentObject,
    addUpdateListener, timeScale, worldScale, xp, yp, gravity, force, isMoveing, isStopMove, camera_time, autoRotation,
    sx, sy);

static const Statics statics(Lifetime::Restart, QMoveLogic::gcfps);

void QMoveLogic::construct(const Ref<QGameSprite>& sprite)
{
    m_sprite = sprite.get();
    if (!gcfps)
        gcfps = make<GetCurrFPS>();
}

void QMoveLogic::dispose()
{
    xp = yp = 0;
    stop();
    m_sprite = nullptr;
    retire();
}

// Orders

void QMoveLogic::setMovie(double givenX, double givenY, double givenGravity, double givenForce, double time,
    bool turnsItself, const Value& op, bool isSend)
{
    if (!m_sprite)
        return;
    if (isSend && !m_listeners.empty()) {
        const double power = m_sprite->world() ? m_sprite->world()->powerScale() : 1;
        const Value sent
            = record({ { "xp", givenX / power }, { "yp", givenY / power }, { "gravity", givenGravity / power },
                { "force", givenForce / power }, { "camera_time", time }, { "autoRotation", turnsItself } });
        const std::vector<Function> all = m_listeners;
        for (auto listener = all.rbegin(); listener != all.rend(); ++listener)
            tell(*listener, { sent, Ref(m_sprite) });
    }
    m_rotation = op;
    isStopMove = givenX == 0 && givenY == 0;
    m_floor = m_across = 0;
    camera_time = time;
    autoRotation = turnsItself;
    m_gravity = std::isnan(givenGravity) ? 0 : givenGravity;
    m_force = std::isnan(givenForce) ? 1 : givenForce;
    xp = givenX;
    yp = givenY;
    m_factor = 1;
    rescale();
    if (isStopMove)
        stop();
    else if (m_sprite->isPlay() || m_sprite->isLoopStop())
        play();
}

void QMoveLogic::setMoveObj(const Value& motion, double time, bool turnsItself)
{
    setMovie(motion["px"].number(), motion["py"].number(), motion["gravity"].number(), motion["force"].number(), time,
        turnsItself);
    m_across = motion["frameMoveY"] ? motion["frameMoveY"].number() : 0;
    const double back = motion["sx"].number(), down = motion["sy"].number();
    const bool isLater = static_cast<bool>(motion["sye"]);
    sx = isLater ? back : 0;
    sy = isLater ? down : 0;
    if (!isLater && m_sprite)
        shift(back, down, m_sprite->gameDirection());
    m_floor = sy;
}

void QMoveLogic::shift(double back, double down, int facing)
{
    if (back == 0 && down == 0)
        return;
    const Ref<QGameSprite> sprite = m_sprite;
    sprite->jumpY(sprite->jumpY() + down);
    sprite->moveToX(sprite->x() - back * facing, camera_time);
}

void QMoveLogic::setS_xy(double back, double down, bool sye)
{
    if (!sye && m_sprite)
        shift(back, down, m_sprite->direction());
    sx = sye ? back : 0;
    sy = sye ? down : 0;
    m_floor = sy;
}

void QMoveLogic::endS_xy()
{
    if (isMoveing || !m_sprite)
        return;
    const double back = std::exchange(sx, 0), down = std::exchange(sy, 0);
    const Ref<QGameSprite> sprite = m_sprite;
    if (back != 0 && !std::isnan(back))
        sprite->moveToX(sprite->x() - back * sprite->direction());
    if (down != 0 && !std::isnan(down))
        sprite->jumpY(sprite->jumpY() + down);
}

void QMoveLogic::stopMove()
{
    if (!isStopMove)
        setMovie(0, 0, m_gravity, m_force);
}

void QMoveLogic::play()
{
    // Who is thrown straight up has no speed for a moment.
    const bool moves = xp != 0 || yp != 0 || (!isStopMove && gravity != 0 && isInAir());
    if (!moves || !Config::NowGpu)
        return;
    isMoveing = true;
    Config::NowGpu->clock->add(this);
}

void QMoveLogic::stop()
{
    isMoveing = false;
    if (Config::NowGpu)
        Config::NowGpu->clock->remove(this);
}

void QMoveLogic::addUpdateListener(const Function& listener)
{
    if (std::ranges::find(m_listeners, listener) == m_listeners.end())
        m_listeners.push_back(listener);
}

Value QMoveLogic::getCurrentObject() const
{
    const double power = m_sprite && m_sprite->world() ? m_sprite->world()->powerScale() : 1;
    const Motion now = motion();
    return record({ { "xp", now.xp / power }, { "yp", now.yp / power }, { "gravity", now.gravity / power },
        { "force", now.force / power } });
}

// Scales

void QMoveLogic::timeScale(double scale)
{
    m_timeScale = scale;
    rescale();
}

void QMoveLogic::worldScale(double scale)
{
    m_worldScale = scale;
    rescale();
}

void QMoveLogic::rescale()
{
    constexpr double slowest = 0.01; // Whoever stood still altogether would forget how fast he was.
    const double factor = std::max(m_timeScale * m_worldScale, slowest);
    xp *= factor / m_factor;
    yp *= factor / m_factor;
    gravity = m_gravity * factor * factor;
    force = m_force * factor * factor;
    m_factor = factor;
}

// Flight

bool QMoveLogic::isInAir() const { return m_sprite && m_floor > m_sprite->jumpY(); }

void QMoveLogic::advanceTime(double)
{
    const Ref<QGameSprite> sprite = m_sprite;
    if (!sprite || !(sprite->isPlay() || sprite->isLoopStop()))
        return;
    runPowerFrames();
    const double factor = gcfps->fpsScale * sprite->scale();
    double down = yp * factor, ahead = xp * factor * sprite->gameDirection();
    if (isInAir()) {
        const bool wasRising = yp < 0;
        yp += gravity * factor * factor;
        if (wasRising && yp >= 0)
            sprite->onFall();
        if (!m_sprite)
            return;
    } else if (force != 0 && ahead != 0) {
        xp = std::copysign(std::max(std::abs(xp) - force * factor * factor, 0.0), xp);
    }
    if (autoRotation) {
        if (gravity == 0) {
            const double angle = sprite->moveR();
            down = std::sin(angle) * (down == 0 ? ahead : down);
            ahead = std::cos(angle) * ahead;
        }
        turn();
    }
    const int way = sprite->reverse ? -1 : 1;
    if (m_across != 0)
        sprite->y(sprite->y() + m_across);
    if (ahead != 0)
        sprite->moveToX(sprite->x() + ahead * way, camera_time);
    if (down != 0 && m_sprite) {
        sprite->jumpY(sprite->jumpY() + down * way);
        if (m_sprite && !isInAir()) {
            yp = 0;
            sprite->onTouchFloor();
        }
    }
    if (xp != 0 || yp != 0 || (gravity != 0 && isInAir()))
        return;
    stop();
    if (m_sprite)
        sprite->onRest();
}

void QMoveLogic::turn()
{
    const Value each = m_rotation["fr"];
    if (each.isAbsent())
        return;
    const double turned = each.number() * m_timeScale;
    if (const Value most = m_rotation["mr"]; !most.isAbsent()) {
        if (m_sprite->moveAddR + std::abs(turned) > std::abs(most.number()))
            return;
        m_sprite->moveAddR += std::abs(turned);
    }
    m_sprite->rotation(m_sprite->rotation() + turned * m_sprite->gameDirection());
}

// The frames of a power sequence follow each other also while the clip stands.
void QMoveLogic::runPowerFrames()
{
    if (m_sprite->powerFrameObject.isAbsent()) {
        m_powerStart = 0;
        return;
    }
    if (m_powerStart == 0)
        m_powerStart = m_sprite->parentPlayTime;
    if (Device::current().now() - m_powerStart > m_sprite->frameTime)
        m_sprite->enterFrameHandle();
}
