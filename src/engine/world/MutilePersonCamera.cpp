#include "engine/world/MutilePersonCamera.h"

#include "engine/world/QWorld.h"
#include "engine/world/QWorldContent.h"
#include "engine/world/WorldSprite.h"

REFLECT(MutilePersonCamera, Quad, EVENT_MOVE, addDisplayObject, removeDisplayObjec, removeAllFollowCameraDisplay,
    flushCamera, getIsMainFollow, readonly(isCameraModify), readonly(isFollowCamera), followDisplay, srcScale,
    stopCameraScale);

static double halfWidth(const DisplayObject& display) { return std::floor(display.width() / 2); }
static WorldSprite* spriteOf(const Ref<DisplayObject>& display) { return dynamic_cast<WorldSprite*>(display.get()); }

void MutilePersonCamera::construct(const Ref<QWorld>& world)
{
    Quad::construct(10, 10, 0xFF0000);
    pivotX(5);
    pivotY(5);
    m_world = world;
    srcScale = world->getSrcCamerScale();
}

void MutilePersonCamera::dispose()
{
    m_followed.clear();
    followDisplay = nullptr;
    Quad::dispose();
    retire();
}

void MutilePersonCamera::setMain(const Ref<DisplayObject>& display)
{
    followDisplay = display;
    m_halfWidth = halfWidth(*display);
}

void MutilePersonCamera::addDisplayObject(const Ref<DisplayObject>& display, double speed, bool isMain)
{
    m_speed = speed;
    const bool isNew = std::ranges::find(m_followed, display) == m_followed.end();
    if (isNew)
        m_followed.push_back(display);
    const bool isAlone = m_followed.size() == 1; // The main one may have left before.
    if (followDisplay != display && (isMain || isAlone))
        setMain(display);
    else if (!isNew)
        return;
    flushCamera();
}

void MutilePersonCamera::removeDisplayObjec(const Ref<DisplayObject>& display)
{
    if (!std::erase(m_followed, display)) {
        if (followDisplay == display)
            followDisplay = nullptr;
        return;
    }
    if (m_followed.empty() || (m_followed.size() > 1 && followDisplay != display))
        return;
    setMain(m_followed.front());
    flushCamera();
}

void MutilePersonCamera::removeAllFollowCameraDisplay()
{
    for (const Ref<DisplayObject>& display : std::exchange(m_followed, {}))
        if (WorldSprite* sprite = spriteOf(display))
            sprite->isCameraFollow = false;
    followDisplay = nullptr;
}

bool MutilePersonCamera::isCameraModify() const
{
    const WorldSprite* sprite = spriteOf(followDisplay);
    return sprite && sprite->isCameraModify;
}

bool MutilePersonCamera::isFollowCamera() const
{
    const WorldSprite* sprite = spriteOf(followDisplay);
    return sprite && sprite->isFollowCamera;
}

void MutilePersonCamera::flushCamera()
{
    if (!followDisplay)
        return;
    const WorldSprite* sprite = spriteOf(followDisplay);
    const double y = sprite ? sprite->superY() : followDisplay->y();
    if (m_followed.size() > 1) {
        lookAtGroup(y);
    } else {
        this->y(y);
        x(followDisplay->x());
        m_world->cameraMoveToP(x(), y, QWorld::none, m_speed);
    }
    dispatchEventWith(EVENT_MOVE);
}

void MutilePersonCamera::lookAtGroup(double y)
{
    double left = std::numeric_limits<double>::infinity(), right = -left;
    for (const Ref<DisplayObject>& display : m_followed) {
        left = std::min(left, display->x() - halfWidth(*display));
        right = std::max(right, display->x() + halfWidth(*display));
    }
    const double halfView = std::floor(m_world->width() / 2), main = followDisplay->x();
    double middle = left + std::floor((right - left) / 2);
    const double side = middle < main ? 1 : -1;
    const double reach = middle - main - m_halfWidth * side; // From the middle to the main one's far edge.
    const double zoom = reach == 0 ? srcScale : std::min(std::abs(halfView / reach), srcScale);
    const double now = m_world->zwc->scaleX();
    if (std::trunc(std::abs(reach * now)) > halfView) // He stays in view, whoever else does not.
        middle = main - halfView / now * side + m_halfWidth * side;
    x(middle);
    this->y(y);
    if (stopCameraScale)
        return m_world->moveTo(middle, y);
    m_world->cameraScale(zoom, middle, y, m_speed, m_speed);
    m_world->setSrcCamerScale(m_world->getCameraScale(), false);
}
