/*
 * Leads the icon through a chain in which the end of one step starts the next: a wait, a tween
 * upwards, a flight in onFrame() and a tween that shrinks it to nothing and disposes of it.
 * `delayNum` is read when it comes onto the stage, so it must be set before that. The flight
 * follows the player's sprite as it moves, and stands still while there is none.
 */
#include "engine/world/effects/QPropIco.h"

#include "display/stage.h"
#include "display/tween.h"
#include "engine/base/QSetTimeout.h"
#include "engine/base/Util.h"
#include "engine/server/RoleInfo.h"
#include "engine/world/WorldSprite.h"
#include "shell/Config.h"

#include <numbers>

REFLECT(QPropIco, QMovieClip, delayNum);

void QPropIco::construct(const Value& library)
{
    QMovieClip::construct(library);
    alpha(0);
    addEventListener(Event::ADDED_TO_STAGE, bind<&QPropIco::onStage>(this));
}

void QPropIco::dispose()
{
    if (Config::NowGpu)
        Config::NowGpu->clock->removeTweens(this);
    QMovieClip::dispose();
}

void QPropIco::onStage()
{
    removeEventListener(Event::ADDED_TO_STAGE, bind<&QPropIco::onStage>(this));
    play();
    QSetTimeout::getInstance()->setTimeout(bind<&QPropIco::rise>(this), delayNum, {});
}

void QPropIco::rise()
{
    const Ref<Tween> rising = make<Tween>(Ref(this), 0.5, "easeOutBack");
    rising->fadeTo(1);
    rising->animate("y", y() - 100 * Util::powerScale);
    rising->onComplete = bind<&QPropIco::shine>(this);
    Config::NowGpu->clock->add(rising);
}

void QPropIco::shine()
{
    m_shine = make<QMovieClip>("effect", "道具光", 1, false, false, false);
    // As a child, the light is scaled along with the icon: an icon drawn 50 wide at a scale of 0.5
    // needs a light 100 wide.
    m_shine->width(width() / scaleX());
    m_shine->height(height() / scaleY());
    m_shine->alpha(0);
    m_shine->blendMode("screen");
    m_shine->play();
    addChild(m_shine);
    // Straight up, as y grows downwards.
    m_heading = -std::numbers::pi / 2;
    m_speed = Util::powerScale;
    m_start = engineTime();
    addEventListener(Event::ENTER_FRAME, bind<&QPropIco::onFrame>(this));
}

void QPropIco::onFrame()
{
    const auto* user = RoleInfo::getInstance()->user.as<WorldSprite>();
    if (!user)
        return;
    const Point goal{ user->x(), user->superY() - std::floor(user->height() / 2) };
    // While it shrinks it sticks to the sprite, who may walk on.
    if (m_hasArrived) {
        x(goal.x);
        y(goal.y);
        return;
    }
    for (const Ref<DisplayObject>& child : std::vector(children()))
        child->alpha(child->alpha() + (child == m_shine ? 0.1 : -0.1));
    x(x() + std::cos(m_heading) * m_speed);
    y(y() + std::sin(m_heading) * m_speed);
    const double now = engineTime();
    const Point way = goal - Point{ x(), y() };
    // It flies straight up for the first 500 ms, then steers until the goal is no further than one
    // step.
    if (now - m_start > 500) {
        if (way.length() <= m_speed)
            return arrive();
        steer(way, now);
    }
    m_speed = std::min(m_speed + Util::powerScale, 100 * Util::powerScale);
}

void QPropIco::steer(const Point& way, double now)
{
    constexpr double quarter = std::numbers::pi / 2;
    // The remainder gives the shorter way round: from -pi/2 to pi it is 3pi/2, which becomes
    // -pi/2.
    const double difference = std::remainder(std::atan2(way.y, way.x) - m_heading, 4 * quarter);
    m_heading += (std::abs(difference) > quarter ? quarter : difference) * m_turn;
    m_heading = std::remainder(m_heading, 4 * quarter);
    // The share grows from 0.01 over 0.02 and 0.04 up to 1, so the curve tightens.
    if (now - m_lastDoubling > 50) {
        m_lastDoubling = now;
        m_turn = std::min(2 * m_turn, 1.0);
    }
}

void QPropIco::arrive()
{
    m_hasArrived = true;
    const Ref<Tween> shrinking = make<Tween>(Ref(this), 0.5);
    shrinking->scaleTo(0);
    shrinking->onComplete = bind<&QPropIco::dispose>(this);
    Config::NowGpu->clock->add(shrinking);
}
