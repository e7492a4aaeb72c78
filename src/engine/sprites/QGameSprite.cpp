#include "engine/sprites/QGameSprite.h"

#include "display/stage.h"
#include "engine/base/QSetTimeout.h"
#include "engine/base/Util.h"

REFLECT(QGameSprite, WorldSprite, className, EVENT_BORDER_TOUCH, jumpY, superY, updateMoveX, updateMoveY,
    isCheckWorldBorder, isStopMove, moveXListener, minJumpY, defaultJumpY, checkBorder, onFall, onTouchFloor,
    enterFrameHandle, turnLeft, turnRight, getMCDirection, mcDir, delayDirection, worldScale, srcHalfX, halfX, icoX,
    zml, moveAddR, powerFrameObject, weight);

void QGameSprite::construct(const Value& library, const Text& mcName, double scale_, bool delayInit, bool isInSkel)
{
    zml = make<QMoveLogic>(Ref(this));
    cn = className;
    isInEffectMC(false); // His first frame must not leave an effect in him.
    WorldSprite::construct(library, mcName, scale_, delayInit, isInSkel, true, nullptr);
    isInEffectMC(false);
    addEventListener(EVENT_MOVE, bind<&QGameSprite::moveHandle>(this));
    addEventListener(EVENT_MC_INIT, bind<&QGameSprite::init>(this));
    addEventListener(Event::ADDED_TO_STAGE, bind<&QGameSprite::onStage>(this));
    if (qcs || currFrame >= 0)
        init();
}

QGameSprite::~QGameSprite()
{
    if (zml)
        zml->dispose();
}

void QGameSprite::dispose()
{
    if (isDispose)
        return;
    const Ref<QGameSprite> kept = this;
    QSetTimeout::getInstance()->clearTimeout(std::exchange(m_loadTimer, 0));
    if (m_world) {
        stopFollow();
        m_world->removeProp(this);
        m_world->removeGameSprite(this);
    }
    WorldSprite::dispose();
    zml->dispose();
    m_world = nullptr;
}

void QGameSprite::setMovieObject(
    const Value& library, const Text& mcName, double scale_, bool delayInit, const Value& set_libScale)
{
    WorldSprite::setMovieObject(library, mcName, scale_, delayInit, set_libScale);
}

// What a clip's record says of its figure. The first frame stands by now.
void QGameSprite::init()
{
    const Value property = mcObj["property"];
    const auto power = [&](const char* key, double usual) {
        return (property[key].isAbsent() ? usual : property[key].number()) * Util::powerScale;
    };
    icoX = power("icox", 0);
    icoY = power("icoy", -30);
    weight = property["weight"].number();
    if (const Text id = Util::formatParams(property["other"].text())["id"].text()) {
        QSetTimeout::getInstance()->clearTimeout(m_loadTimer);
        m_loadTimer = QSetTimeout::getInstance()->setTimeout(bind<&QGameSprite::loadMosterID>(this), 100, { id });
    }

    m_size = {};
    const double across = std::abs(scaleX()), wide = across > 0 ? width() / across : 0;
    if (!mcObj["pivotX"].isAbsent())
        pivotX(mcObj["pivotX"].number());
    else if (!qcs)
        pivotX(std::trunc(wide / 2));
    if (!qcs)
        pivotY(height() / std::abs(scaleY()));
    if (const Value floor = mcObj["floor"]; !floor.isAbsent()) {
        if (floor.number() < pivotY())
            pivotY(floor.number());
        else
            jumpY(defaultJumpY = -(floor.number() - pivotY()) * std::abs(scaleY()));
    }
    mcDir = mcObj["direction"] == -1 ? -1 : 1;
    direction(mcDir);
    m_facing = delayDirection = 1;
    srcHalfX = std::trunc(wide / 2);
    halfX = srcHalfX * across;
    if (m_world)
        world(m_world);
}

void QGameSprite::addEventListener2(const Text& type, const Function& listener)
{
    const std::pair entry(type, listener);
    if (std::ranges::find(m_listeners, entry) == m_listeners.end())
        m_listeners.push_back(entry);
    addEventListener(type, listener);
}

void QGameSprite::removeEventListener2(const Text& type, const Function& listener)
{
    std::erase(m_listeners, std::pair(type, listener));
    removeEventListener(type, listener);
}

// World

void QGameSprite::onStage()
{
    removeEventListener(Event::ADDED_TO_STAGE, bind<&QGameSprite::onStage>(this));
    if (x() == 0)
        moveToX(halfX);
}

void QGameSprite::world(const Ref<QWorld>& world)
{
    m_world = world;
    if (!world)
        return;
    const double common = world->mcObj["dps"].number();
    worldScale = common != 0 && !std::isnan(common) ? common : 1;
    zml->worldScale(worldScale);
    scale(scale());
    if (mcObj.isAbsent())
        return; // He joins it again when he has a record.
    minJumpY = 100 * world->powerScale();
    if (isCameraFollow)
        follow();
}

void QGameSprite::line(int line)
{
    m_line = line;
    if (!m_world)
        return;
    constexpr double farScale = 0.85;
    const bool isFar = m_world->isJumpLine && line != 1;
    y(!m_world->isJumpLine ? m_world->line : isFar ? m_world->line2 : m_world->line1);
    jScale(isFar ? farScale : 1);
    if (parent() != (isFar ? m_world->mosterSp2 : m_world->mosterSp))
        m_world->flushDepth(100);
    m_world->flushShadows();
}

void QGameSprite::follow(double) { isCameraFollow = true; }
void QGameSprite::stopFollow() { isCameraFollow = false; }

// Place

void QGameSprite::y(double y)
{
    if (m_y == y)
        return;
    m_y = y;
    superY(m_y + m_jumpY);
    if (m_world)
        m_world->flushDepth(50);
}

void QGameSprite::jumpY(double height)
{
    if (m_jumpY == height)
        return;
    m_jumpY = height;
    superY(m_y + m_jumpY);
    updateMoveY();
    dispatchEventWith(EVENT_SPRITE_MOVE_LISTENER);
}

void QGameSprite::moveToX(double target, double, const Value&)
{
    if (!m_world || isStopMove || !stage())
        return;
    if (moveXListener) {
        try {
            if (moveXListener(target))
                return;
        } catch (const std::runtime_error&) { // The listener's fault does not hold him.
        }
    }
    const QWorld& world = *m_world;
    bool isStopped = false;
    if (isCheckWorldBorder) {
        // A border that is no number yet stops nobody.
        if (world.isCheckRightBorder && target + halfX > world.rightBorder) {
            target = world.rightBorder - halfX;
            isStopped = true;
        } else if (world.isCheckLeftBorder && target - halfX < world.leftBorder) {
            target = world.leftBorder + halfX;
            isStopped = true;
        }
    }
    const auto rounded = [](double number) { return std::round(number * 100); };
    if (rounded(x()) != rounded(target)) {
        x(target);
        updateMoveX();
    }
    if (isStopped && !isDispose)
        dispatchEventWith(EVENT_BORDER_TOUCH);
}

void QGameSprite::updateMoveX() { dispatchEventWith(EVENT_SPRITE_MOVE_LISTENER); }
void QGameSprite::updateMoveY() { }

// Facing

void QGameSprite::turnDirection()
{
    direction(-direction());
    m_facing = delayDirection = -m_facing;
    dispatchEventWith(EVENT_TURN_DIRECTION);
}

void QGameSprite::turnRight()
{
    if (m_facing != 1)
        turnDirection();
}

void QGameSprite::turnLeft()
{
    if (m_facing == 1)
        turnDirection();
}

// Size

void QGameSprite::scale(double scale)
{
    m_scale = scale;
    WorldSprite::scale(worldScale * scale);
}

void QGameSprite::scaleX(double scale)
{
    halfX = srcHalfX * std::abs(scale);
    WorldSprite::scaleX(scale);
}

static Point sizeOf(const QGameSprite& sprite)
{
    const Rectangle box = sprite.getBounds(&sprite);
    return { box.width, box.height };
}

double QGameSprite::width() const
{
    if (qcs)
        return WorldSprite::width();
    if (m_size == Point())
        m_size = sizeOf(*this);
    return m_size.x * std::abs(scaleX());
}

double QGameSprite::height() const
{
    if (qcs)
        return WorldSprite::height();
    if (m_size == Point())
        m_size = sizeOf(*this);
    return m_size.y * scaleY();
}

double QGameSprite::getTop() const { return superY() - height() - 4 * m_world->randMathNum(); }

// Movement

void QGameSprite::play()
{
    WorldSprite::play();
    zml->play();
}

void QGameSprite::stop()
{
    WorldSprite::stop();
    zml->stop();
}

void QGameSprite::timeScale(double scale)
{
    WorldSprite::timeScale(scale);
    zml->timeScale(realTimeScale);
}

static Point wayOf(const Value& move)
{
    const auto part = [&](const char* key) { return move[key] ? move[key].number() : 0; }; // A frame may lack one.
    return { part("x"), part("y") };
}

// Some of a frame's way has been made since the last frame.
void QGameSprite::moveHandle(const Ref<Event>&, const Value& move)
{
    if (!m_world)
        return;
    const Point way = m_glideFrame == currFrame ? m_glide.rest() : wayOf(move);
    m_glideFrame = -1;
    const double before = x();
    if (way.x != 0)
        moveToX(before + way.x * m_facing * mcDir);
    if (way.y != 0)
        jumpY(m_jumpY + way.y);
    if (way.x != 0)
        checkBorder(before, true);
    if (isDispose || move["moveType"] == 1)
        return;
    if (const Value next = getNextFrameMove(); !next.isAbsent()) {
        m_glide = Glide(wayOf(next), frameTime / 1000.0);
        m_glideFrame = nextFrameNumber();
    }
}

// The frame that the clip shows next if nobody sends it elsewhere; -1 if that is not known.
int QGameSprite::nextFrameNumber() const
{
    const int last = endFrame < 0 ? totalFrame() - 1 : endFrame;
    if (reverse)
        return -1;
    return currFrame < last ? currFrame + 1 : isLoop && !eLabel ? beginFrame : -1;
}

Value QGameSprite::getNextFrameMove() { return getScaleMo(mcObj["frameLayer"][nextFrameNumber()]); }

void QGameSprite::advanceTime(double seconds)
{
    const Ref<QGameSprite> kept = this;
    if (seconds > 0 && m_glideFrame >= 0) {
        const Point way = m_glide.advance(seconds);
        if (way.x != 0)
            moveToX(x() + way.x * m_facing * mcDir);
        if (way.y != 0)
            jumpY(m_jumpY + way.y);
    }
    if (const Point way = seconds > 0 ? moveYObj.advance(seconds) : Point(); way.y != 0)
        y(m_y + way.y);
    if (!isDispose)
        WorldSprite::advanceTime(seconds);
}
