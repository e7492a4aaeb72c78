/*
 * Once on the stage, the bag is thrown with a random speed and moves frame by frame until its
 * bounces die down. check() opens it for somebody close enough, but not before its first landing.
 * open() then loads the pictures that fly out, and when the last of them is due the bag fades and
 * disposes of itself. Without a list in `obj` it only shows itself open. The shadow is a separate
 * child of the world's floor, so dispose() has to take it away as well.
 */
#include "engine/world/effects/QProp.h"

#include "device/device.h"
#include "display/stage.h"
#include "display/tween.h"
#include "engine/assets/QAssetManager.h"
#include "engine/base/QSetTimeout.h"
#include "engine/base/Util.h"
#include "engine/world/QWorld.h"
#include "engine/world/effects/QPropIco.h"
#include "object/random.h"
#include "object/statics.h"
#include "shell/Config.h"

REFLECT(QProp, QMovieClip, check, open, floor);

static int throwDirection = 1; // One after the other, they fly to the right and to the left.
static const Statics statics(Lifetime::Restart, throwDirection);

void QProp::construct(const Value& library, const Text& name)
{
    QMovieClip::construct(library, name, 1, false, false, true, nullptr);
    addEventListener(Event::ADDED_TO_STAGE, bind<&QProp::onStage>(this));
}

void QProp::dispose()
{
    if (isDispose)
        return;
    if (const Ref<DisplayObject> shadow = std::exchange(m_shadow, nullptr)) {
        if (Config::NowGpu)
            Config::NowGpu->clock->removeTweens(shadow);
        shadow->dispose();
    }
    m_world = nullptr;
    QMovieClip::dispose();
}

void QProp::onStage()
{
    // Taken off at once, so that a bag put on the stage again isn't thrown a second time.
    removeEventListener(Event::ADDED_TO_STAGE, bind<&QProp::onStage>(this));
    const double unit = Util::powerScale;
    m_speed.x = std::exchange(throwDirection, -throwDirection) * (6 + Random::next() * 6) * unit;
    // y grows downwards, so a negative speed rises.
    m_speed.y = m_bounce = (-20 - Random::next() * 20) * unit;
    m_gravity = (1 + Random::next() * 2) * unit;
    if (Random::next() < 0.5)
        direction(-1);
    m_world = QWorld::instance.as<QWorld>();
    const Ref<Texture> texture = QAssetManager::getInstance()->getLibTexture("effect", "阴影");
    if (m_world && texture) {
        m_shadow = make<Image>(texture);
        m_shadow->pivotX(texture->width() / 2);
        m_shadow->pivotY(texture->height() / 2);
        m_shadow->width(width());
        m_shadow->height(50 * unit);
        m_world->floorSp->addChild(m_shadow);
    }
    gotoAndStopLabel("空中");
    addEventListener(Event::ENTER_FRAME, bind<&QProp::onFrame>(this));
}

// Flight

void QProp::onFrame()
{
    x(x() + m_speed.x);
    y(y() + m_speed.y);
    m_speed.y += m_gravity;
    if (m_world)
        bounceOffBorders();
    if (m_shadow) {
        m_shadow->x(x());
        m_shadow->y(floor);
    }
    if (y() >= floor)
        land();
}

void QProp::bounceOffBorders()
{
    const double half = width() / 2, least = m_world->leftBorder + half, most = m_world->rightBorder - half;
    if (x() >= least && x() <= most)
        return;
    m_speed.x = -m_speed.x;
    x(x() < least ? least : most);
}

void QProp::land()
{
    y(floor);
    const double now = Device::current().now();
    // Two landings less than 50 ms apart end the flight; otherwise ever smaller bounces would go
    // on frame after frame.
    if (now - std::exchange(m_lastLanding, now) < 50)
        return removeEventListener(Event::ENTER_FRAME, bind<&QProp::onFrame>(this));
    // The bounce comes from the last take-off, not from m_speed.y, which points down here: after
    // -30 the bag leaves with -9, then with -2.7.
    m_speed = { 0.3 * m_speed.x, m_bounce *= 0.3 };
    if (!std::exchange(m_hasLanded, true))
        gotoAndStopLabel("落地");
}

// Opening

bool QProp::check(double x, double jumpY)
{
    // jumpY is negative in the air: a bag 60 high opens at -59, but at -60 he passes over it.
    if (!m_hasLanded || m_isOpen || isDispose || std::abs(x - this->x()) > width() / 2 || height() <= -jumpY)
        return false;
    open();
    return true;
}

void QProp::open()
{
    if (std::exchange(m_isOpen, true) || isDispose)
        return;
    removeEventListener(Event::ENTER_FRAME, bind<&QProp::onFrame>(this));
    gotoAndStopLabel("打开");
    if (!obj.as<List>())
        return;
    const Ref<QAssetManager> loader = QAssetManager::getInstance();
    loader->addLoad("W_Zhan_38_53.qmc", "prop", bind<&QProp::onIcons>(this));
    loader->loadStart();
}

void QProp::onIcons(const Value& library)
{
    const Ref<Container> place = parent();
    if (!place)
        return;
    constexpr int icons = 11, apart = 200;
    for (int index = 0; index < icons && !library.isAbsent(); ++index) {
        const Ref<QPropIco> icon = make<QPropIco>(library);
        icon->delayNum = index * apart;
        // The pivot counts in the picture's own units, so it is worked out before the size
        // changes.
        icon->pivotX(std::floor(icon->width() / 2));
        icon->pivotY(std::floor(icon->height() / 2));
        icon->width(width());
        icon->height(height());
        icon->x(x());
        icon->y(y());
        place->addChild(icon);
    }
    // The last icon rises after 10 * 200 = 2000 ms, and the bag begins to fade after 11 * 200 -
    // 200, which is the same. Without a library there is nothing to wait for.
    if (library.isAbsent())
        fade();
    else
        QSetTimeout::getInstance()->setTimeout(bind<&QProp::fade>(this), icons * apart - apart, {});
}

void QProp::fade()
{
    for (const Ref<DisplayObject>& part : { Ref<DisplayObject>(this), m_shadow })
        if (part) {
            const Ref<Tween> fading = make<Tween>(part, 0.5);
            fading->fadeTo(0);
            // Only the bag's own tween disposes, and that takes the shadow along.
            if (part == this)
                fading->onComplete = bind<&QProp::dispose>(this);
            Config::NowGpu->clock->add(fading);
        }
}
