#include "shell/MyTween.h"

#include "shell/Config.h"
#include "shell/MainManager.h"
#include "shell/MyTweenerManager.h"

#include <numbers>

REFLECT(MyTween, Object, initXYLine, initMCChange, init指定参数Change, moveF, stopF, target, FunOver, FunVal, FunRun,
    FunVal2, spdXYMax, secondLimite, secondLimiteBack, FR, canOut);

static constexpr const char* Event_Tween结束 = "Tween结束";

static bool isReached(double value, double step, double end)
{
    return step > 0 ? value + step >= end : value + step <= end;
}

void MyTween::construct(const Ref<DisplayObject>& target, const Function& onEnd, const Value& endValue,
    const Function& onStep, const Value& stepValue)
{
    this->target = target;
    FunOver = onEnd;
    FunVal = endValue;
    FunRun = onStep;
    FunVal2 = stepValue;
}

void MyTween::initXYLine(double speedX, double speedY, double lowX, double highX, double lowY, double highY, bool canX,
    bool canY, bool canOut)
{
    this->canOut = canOut;
    m_move = &MyTween::moveFling;
    const auto fling = [&](bool isRunning, double speed, double low, double high) -> Fling {
        speed = std::clamp(speed, -spdXYMax, spdXYMax);
        return { isRunning, speed > 0 ? 1 : speed < 0 ? -1 : 0, speed, std::trunc(low), std::trunc(high) };
    };
    m_flingX = fling(canX, speedX, lowX, highX);
    m_flingY = fling(canY, speedY, lowY, highY);
    // The faster axis comes to rest in time, and both slow down alike.
    for (const Fling& axis : { m_flingX, m_flingY })
        FR = std::max(FR, std::abs(axis.speed) / secondLimite);
    FR /= Config::playSpeedTrue;
    for (auto [axis, position] : { std::pair(&m_flingX, target->x()), { &m_flingY, target->y() } })
        if (axis->isRunning && axis->direction == 0 && !springBack(*axis, position))
            return stopF();
    MainManager::getInstence()->MTM->newTween(target, this);
}

bool MyTween::springBack(Fling& axis, double position) const
{
    axis.more = std::trunc(position > axis.high ? position - axis.high : position < axis.low ? position - axis.low : 0);
    axis.speed = -axis.more / (secondLimiteBack * Config::playSpeedTrue);
    return axis.more != 0;
}

void MyTween::moveFling()
{
    if (m_flingX.isRunning)
        target->x(moved(m_flingX, target->x()));
    if (m_flingY.isRunning)
        target->y(moved(m_flingY, target->y()));
    runStepFunction();
    if (!m_flingX.isRunning && !m_flingY.isRunning)
        stopF();
}

double MyTween::moved(Fling& axis, double position) const
{
    position += axis.speed;
    const bool isSpringingBack = axis.more != 0;
    const int direction = isSpringingBack ? (axis.more > 0 ? 1 : -1) : axis.direction;
    const double bound = direction > 0 ? axis.high : axis.low;
    const bool isOut = (position - bound) * direction > 0;
    const double speed = axis.speed - FR * direction;
    const bool isAtRest = speed * direction <= 0;
    if (isSpringingBack) {
        axis.isRunning = isOut;
        return isOut ? position : bound;
    }
    if (isOut && !canOut) {
        axis.isRunning = false;
        return bound;
    }
    if (isAtRest) { // Beyond this end, or still beyond the other one, from where it came.
        axis.isRunning = springBack(axis, position);
        return isOut && !axis.isRunning ? bound : position;
    }
    axis.speed = isOut ? speed - FR * direction : speed;
    return position;
}

static constexpr double degree = std::numbers::pi / 180;

void MyTween::initMCChange(double stepX, double endX, double stepY, double endY, double stepAlpha, double endAlpha,
    double stepScale, double endScale, double stepRotation, double endRotation)
{
    m_move = &MyTween::moveChanges;
    m_x = { stepX, std::trunc(endX) };
    m_y = { stepY, std::trunc(endY) };
    m_alpha = { stepAlpha, endAlpha };
    m_scale = { stepScale, endScale };
    m_rotation = { std::trunc(stepRotation), std::trunc(endRotation) };
    m_degrees = target->rotation() / degree;
    MainManager::getInstence()->MTM->newTween(target, this);
}

void MyTween::moveChanges()
{
    bool isOver = true;
    const auto move = [&](Change& change, double value, const auto& write) {
        if (change.step == 0)
            return;
        isOver = false;
        if (isReached(value, change.step, change.end)) {
            write(change.end);
            change.step = 0;
        } else {
            write(value + change.step);
        }
    };
    move(m_x, target->x(), [&](double x) { target->x(x); });
    move(m_y, target->y(), [&](double y) { target->y(y); });
    move(m_alpha, target->alpha(), [&](double alpha) { target->alpha(alpha); });
    move(m_scale, target->scaleX(), [&](double scale) {
        target->scaleX(scale);
        target->scaleY(scale);
    });
    // The rotation reads back from -180 to 180, but the way may lead further round.
    const double read = target->rotation() / degree;
    m_degrees = read + 360 * std::round((m_degrees - read) / 360);
    const double whole = std::trunc(m_degrees), part = m_degrees - whole;
    move(m_rotation, whole, [&](double next) {
        m_degrees = next == m_rotation.end ? next : next + part;
        target->rotation(m_degrees * degree);
    });
    runStepFunction();
    if (isOver)
        stopF();
}

void MyTween::init指定参数Change(const Ref<List>& names, const Ref<List>& ends, const Ref<List>& steps)
{
    m_move = &MyTween::moveProperties;
    m_names = names;
    m_ends = ends;
    m_steps = steps;
    MainManager::getInstence()->MTM->newTween(target, this);
}

void MyTween::moveProperties()
{
    if (m_names->length() == 0)
        return stopF();
    const Value object = target;
    for (int index = 0; index < m_names->length();) {
        const Value name = m_names->at(index), end = m_ends->at(index);
        const double value = object[name].number(), step = m_steps->at(index).number();
        if (step != 0 && !isReached(value, step, end.number())) {
            object.set(name, value + step);
            ++index;
            continue;
        }
        object.set(name, end);
        for (const Ref<List>& list : { m_names, m_ends, m_steps })
            list->splice({ index, 1 });
    }
    runStepFunction();
}

void MyTween::runStepFunction() const
{
    if (!FunRun)
        return;
    const Function function = FunRun;
    FunVal2 ? function(FunVal2) : function();
}

void MyTween::moveF()
{
    const Ref<MyTween> kept(this);
    if (target && m_move)
        (this->*m_move)();
}

void MyTween::stopF(bool isAuto)
{
    if (!target)
        return;
    const Ref<MyTween> kept(this);
    const Ref<MainManager> manager = MainManager::getInstence();
    manager->MTM->newTween(target);
    manager->MEM->dispatchF(Event_Tween结束, list({ this }));
    target = nullptr;
    const Function function = std::exchange(FunOver, nullptr);
    const Value value = std::exchange(FunVal, {});
    if (function && !isAuto)
        value.isAbsent() ? function() : function(value);
}
