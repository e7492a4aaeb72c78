#include "engine/world/WorldCamera.h"

#include "engine/base/QSetTimeout.h"
#include "engine/world/GotoCameraLogic.h"
#include "engine/world/MutilePersonCamera.h"
#include "engine/world/QWorld.h"
#include "engine/world/QWorldContent.h"
#include "engine/world/WorldSprite.h"

static double valueOr(double value, double other) { return std::isfinite(value) ? value : other; }

WorldCamera::WorldCamera(QWorld& world) : m_world(world), m_places(world) { }
WorldCamera::~WorldCamera() = default;

// The scene

void WorldCamera::forgetScene()
{
    m_places.clear();
    m_sourceZoom = 1;
}

// Wherever the camera was in the former one.
void WorldCamera::beginScene()
{
    cameraScale(1, m_world.width() / 2, m_world.height() / 2, 1, 1);
    if (cl)
        cl->advanceTime(0);
    flushCamera();
}

void WorldCamera::fitCamera(double stageWidth, double stageUp)
{
    const double height = m_world.backgroundHeight();
    m_minZoom = m_world.height() / height;
    m_label = nullptr;
    if (!cl) {
        cl = make<CameraLogic>(zwc);
        cl->addEventListener(CameraLogic::EVENT_CAMERA_SCALE, whileAlive(&m_world, [this] { onZoom(); }));
        zwc->addEventListener(EVENT_CAMERA_MOVE, whileAlive(&m_world, [this] { m_hasMoved = true; }));
    }
    cl->resize(m_world.width(), m_world.height(), stageWidth, height, stageUp, height - stageUp,
        bind<&QWorldContent::cameraUpdate>(zwc.get()));
    m_focus = { m_world.width() / 2, m_world.height() / 2 };
}

void WorldCamera::disposeCamera()
{
    if (followDisplay)
        std::exchange(followDisplay, nullptr)->dispose();
    if (m_drive)
        std::exchange(m_drive, nullptr)->dispose();
    if (cl)
        cl->dispose(); // Whoever looks at its edges may still do so.
    QSetTimeout::getInstance()->clearTimeout(delayBackCamera);
    m_jumpers.clear();
    m_places.clear();
}

bool WorldCamera::tellMoves()
{
    if (!std::exchange(m_hasMoved, false))
        return false;
    m_world.dispatchEventWith(EVENT_CAMERA_MOVE, false, zwc);
    m_places.onCamera(cl->left(), cl->right());
    return true;
}

void WorldCamera::onZoom()
{
    m_world.dispatchEventWith(EVENT_CAMERA_SCALE);
    if (!followDisplay || followDisplay->isFollowCamera())
        flushCamera();
}

// Moves

void WorldCamera::moveTo(double x, double y, double moveEase, double moveTime)
{
    m_focus = { valueOr(x, m_focus.x), valueOr(y, m_focus.y) };
    if (!cl)
        return;
    const Point middle{ std::floor(m_world.width() / 2), std::floor(m_world.height() / 2) };
    cl->moveTo((zwc->pivotX() - m_focus.x) * zwc->scaleX() + middle.x,
        (zwc->pivotY() - m_focus.y) * zwc->scaleY() + middle.y, moveEase, none, CameraLogic::stepsOf(moveTime));
}

void WorldCamera::cameraMoveToP(double x, double y, double zoom, double speed, double moveTime)
{
    if (std::isnan(zoom))
        moveTo(x, y, speed, moveTime);
    else
        cameraScale(zoom, x, y, speed, speed, moveTime);
}

void WorldCamera::cameraDeviation(double x, double y)
{
    if (cl)
        cl->cameraDeviation(x, y);
    flushCamera();
}

bool WorldCamera::isCameraIn(const Ref<DisplayObject>& display) const
{
    const Rectangle box = display->getBounds(display->parent().get());
    return cl && box.right() > cl->left() && box.x < cl->right();
}

// Zoom

double WorldCamera::checkScale(double zoom) const { return std::max(zoom, m_minZoom); }

void WorldCamera::cameraScale(double zoom, double x, double y, double zoomEase, double moveEase, double moveTime)
{
    m_focus = { valueOr(x, m_focus.x), valueOr(y, m_focus.y) };
    const double room = m_world.rightBorder - m_world.leftBorder;
    zoom = checkScale(valueOr(m_lockedZoom, zoom));
    if (room > 0)
        zoom = std::max(zoom, m_world.width() / room);
    // The picture stays where it is, and grows from the focus on.
    const Point way = m_focus - Point{ zwc->pivotX(), zwc->pivotY() };
    zwc->pivotX(m_focus.x);
    zwc->pivotY(m_focus.y);
    zwc->superX(zwc->superX() + way.x * zwc->scaleX());
    zwc->superY(zwc->superY() + way.y * zwc->scaleY());
    if (!cl)
        return;
    const bool moves = !(moveEase < 0);
    cl->cameraScale(zoom, moves ? std::floor(m_world.width() / 2) : none,
        moves ? std::floor(m_world.height() / 2) : none, zoomEase, moveEase, moveTime);
}

void WorldCamera::cameraScale2(double zoom, double zoomEase, double moveEase)
{
    if (!followDisplay)
        return;
    followDisplay->stopCameraScale = true;
    cameraScale(zoom, followDisplay->x(), followDisplay->y(), zoomEase, moveEase);
}

void WorldCamera::cameraScaleFromHeight(double height, double x, double y, double zoomEase, double moveEase)
{
    cameraScale(m_world.height() / height, x, y, zoomEase, moveEase);
}

void WorldCamera::cameraScaleLock(bool isLocked) { m_lockedZoom = isLocked ? getCameraScale() : none; }

void WorldCamera::setSrcCamerScale(double zoom, bool isForFollowed)
{
    m_sourceZoom = zoom;
    if (isForFollowed && followDisplay)
        followDisplay->srcScale = zoom;
}

void WorldCamera::setMinCamerHeight(double height, double zoomEase, double moveEase)
{
    const double zoom = m_world.height() / height;
    if (!(zoom < 1) || !followDisplay)
        return;
    setSrcCamerScale(zoom);
    followDisplay->stopCameraScale = false;
    cameraScale(zoom, followDisplay->x(), followDisplay->y(), zoomEase, moveEase);
}

void WorldCamera::backCamerScale(double time, double x, double y, double delay)
{
    const Ref<QSetTimeout> clock = QSetTimeout::getInstance();
    clock->clearTimeout(std::exchange(delayBackCamera, none));
    if (delay != 0 && !std::isnan(delay)) {
        const auto goBack = [=, this] { backCamerScale(time, x, y); };
        delayBackCamera = clock->setTimeout(whileAlive(&m_world, goBack), delay, {});
        return;
    }
    if (followDisplay) {
        x = valueOr(x, followDisplay->x());
        y = valueOr(y, followDisplay->y());
        followDisplay->stopCameraScale = false;
    }
    cameraScale(m_sourceZoom, x, y, 0.01);
}

// Whom it follows

void WorldCamera::addFollowCameraDisplay(const Ref<DisplayObject>& display, double speed)
{
    if (m_world.isRetired())
        return;
    if (!followDisplay) {
        followDisplay = make<MutilePersonCamera>(Ref(&m_world));
        const auto onMove = [this] { m_places.onFollowed(followDisplay->x()); };
        followDisplay->addEventListener(MutilePersonCamera::EVENT_MOVE, whileAlive(&m_world, onMove));
    }
    followDisplay->addDisplayObject(display, speed);
}

void WorldCamera::removeFollowCameraDisplay(const Ref<DisplayObject>& display)
{
    if (followDisplay)
        followDisplay->removeDisplayObjec(display);
}

void WorldCamera::removeAllFollowCameraDisplay()
{
    if (const Ref<MutilePersonCamera> former = std::exchange(followDisplay, nullptr)) {
        former->removeAllFollowCameraDisplay();
        former->dispose();
    }
}

bool WorldCamera::getIsMainFollow(const Ref<DisplayObject>& display) const
{
    return followDisplay && followDisplay->getIsMainFollow(display);
}

void WorldCamera::flushCamera()
{
    if (followDisplay)
        followDisplay->flushCamera();
}

void WorldCamera::addCheckCamera(const Ref<WorldSprite>& sprite)
{
    if (std::ranges::find(m_jumpers, sprite) != m_jumpers.end())
        return;
    m_jumpers.push_back(sprite);
    checkCameraScale();
}

void WorldCamera::removeCheckCamera(const Ref<WorldSprite>& sprite)
{
    if (!std::erase(m_jumpers, sprite))
        return;
    if (!m_jumpers.empty())
        checkCameraScale();
    else if (!followDisplay || !(followDisplay->isCameraModify() || followDisplay->stopCameraScale))
        backCamerScale();
}

void WorldCamera::checkCameraScale()
{
    if (!followDisplay || followDisplay->isCameraModify() || followDisplay->stopCameraScale)
        return;
    double top = 0;
    for (const Ref<WorldSprite>& sprite : m_jumpers)
        top = std::min(top, sprite->getTop());
    if (top >= 0)
        return;
    const double zoom = m_world.height() / (m_world.height() - top);
    cameraScale(zoom, followDisplay->x(), followDisplay->y(), zwc->scaleX() < zoom ? 0.01 : 0.2, -1);
}

// Rectangles of the scene

Value WorldCamera::getCameraObj(const Text& label) const { return m_world.mcObj["cameraObj"][label]; }

void WorldCamera::gotoCamera(
    const Text& label, const Function& done, const Value& value, double time, bool isLocked, double, double)
{
    if (label == m_label || !cl)
        return;
    const Value rectangle = getCameraObj(label);
    if (label && rectangle.isAbsent())
        return;
    m_label = label;
    if (label)
        gotoCameraObj(rectangle, done, value, time, isLocked);
    else
        cameraBack(done, value, time, isLocked);
}

void WorldCamera::gotoCameraObj(
    const Value& rectangle, const Function& done, const Value& value, double time, bool isLocked, double, double)
{
    if (m_world.isRetired())
        return;
    if (!m_drive)
        m_drive = make<GotoCameraLogic>(Ref(&m_world));
    m_drive->gotoCamera(rectangle, done, value, time, isLocked);
}

void WorldCamera::cameraBack(const Function& done, const Value& value, double time, bool isLocked, double, double)
{
    if (m_world.isRetired())
        return;
    if (!m_drive)
        m_drive = make<GotoCameraLogic>(Ref(&m_world));
    m_drive->gotoCameraNum(
        m_world.mcObj["screenX"].isAbsent() ? 0 : m_world.mcObj["screenX"].number() * m_world.bgScale(),
        m_world.contentWidth(), 1, done, value, time, isLocked);
}

void WorldCamera::isLockCurrCamera(bool isLocked)
{
    if (m_drive)
        m_drive->isLockCurrCamera(isLocked);
}

void WorldCamera::gotoCameraBorder(const Text& label)
{
    if (const Value rectangle = getCameraObj(label); !rectangle.isAbsent())
        gotoBorderObj(rectangle);
}

void WorldCamera::gotoBorderObj(const Value& rectangle)
{
    if (!(rectangle["w"].number() > 0)) // Nobody could stand there.
        return;
    m_world.leftBorder = rectangle["x"].number() * m_world.bgScale();
    m_world.rightBorder = m_world.leftBorder + rectangle["w"].number() * m_world.bgScale();
    forSprites(m_world.worldSprites, [](WorldSprite& sprite) { sprite.checkBorderWorld(); });
}

template <class Action>
static void forZoomLabels(const Value& rectangles, const Action& action)
{
    if (const auto* all = rectangles.as<Map>())
        for (const auto& [label, rectangle] : *all)
            if (label.toText().contains("自动缩放"))
                action(label.toText());
}

void WorldCamera::addAllAutoCameraScale()
{
    forZoomLabels(m_world.mcObj["cameraObj"], [&](const Text& label) { m_places.addZone(label); });
}

void WorldCamera::removeAllAutoCameraScale()
{
    forZoomLabels(m_world.mcObj["cameraObj"], [&](const Text& label) { m_places.removeZone(label); });
}
