#include "engine/world/GotoCameraLogic.h"

#include "display/stage.h"
#include "engine/base/tell.h"
#include "engine/world/QWorld.h"
#include "engine/world/WorldSprite.h"
#include "shell/Config.h"

REFLECT(GotoCameraLogic, Object, gotoCamera, gotoCameraNum, isLockCurrCamera, isGotoBorder);

void GotoCameraLogic::construct(const Ref<QWorld>& world) { m_world = world; }

void GotoCameraLogic::dispose()
{
    if (Config::NowGpu)
        Config::NowGpu->clock->remove(this);
    m_done = nullptr;
    m_value = {};
    retire();
}

void GotoCameraLogic::gotoCamera(
    const Value& rectangle, const Function& done, const Value& value, double time, bool isLocked)
{
    const double scale = m_world->bgScale(), left = rectangle["x"].number() * scale + m_world->positionBgX;
    gotoCameraNum(left, left + rectangle["w"].number() * scale,
        m_world->mcObj["screenH"].number() / rectangle["h"].number(), done, value, time, isLocked);
}

void GotoCameraLogic::gotoCameraNum(
    double left, double right, double zoom, const Function& done, const Value& value, double time, bool isLocked)
{
    const Ref<CameraLogic> camera = m_world->cl;
    if (!(right > left) || !camera)
        return;
    m_goal = { left, right };
    m_now = { camera->left(), camera->right() };
    m_zoom = std::max(zoom, m_world->width() / (right - left));
    m_time = time > 0 && time < 1 ? time : 1;
    m_done = done;
    m_value = value;
    isGotoBorder = isLocked;
    m_world->leftBorder = left;
    m_world->rightBorder = right;
    const Point middle = camera->cameraPoint();
    m_world->cameraScale(m_zoom, middle.x, middle.y, m_time, m_time);
    constexpr double tolerance = 0.5;
    if (m_now.left > left - tolerance && m_now.right < right + tolerance)
        finish();
    else if (Config::NowGpu)
        Config::NowGpu->clock->add(this);
}

void GotoCameraLogic::advanceTime(double)
{
    const auto approach = [&](double& edge, double goal) {
        const double left = goal - edge, step = std::max(std::abs(left) * m_time, 1.0); // It does not creep at the end.
        edge = std::abs(left) <= step ? goal : edge + std::copysign(step, left);
        return edge == goal;
    };
    const bool isLeftThere = approach(m_now.left, m_goal.left), isRightThere = approach(m_now.right, m_goal.right);
    if (isLeftThere && isRightThere)
        finish();
    else
        m_world->cl->updateMaxRightLeft(m_now.left, m_now.right - m_now.left);
}

void GotoCameraLogic::finish()
{
    const Ref<GotoCameraLogic> kept = this;
    if (Config::NowGpu)
        Config::NowGpu->clock->remove(this);
    m_world->cl->updateMaxRightLeft(m_goal.left, m_goal.right - m_goal.left);
    if (isGotoBorder)
        forSprites(m_world->worldSprites, [](WorldSprite& sprite) { sprite.checkBorderWorld(); });
    if (const Function done = std::exchange(m_done, nullptr))
        tell(done, { m_value });
}

void GotoCameraLogic::isLockCurrCamera(bool isLocked)
{
    if (isLocked != isGotoBorder)
        gotoCameraNum(m_goal.left, m_goal.right, m_zoom, nullptr, nullptr, m_time, isLocked);
}
