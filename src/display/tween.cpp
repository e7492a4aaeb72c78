#include "display/tween.h"

#include <cmath>
#include <numbers>

REFLECT(Tween, Object, animate, moveTo, scaleTo, fadeTo, advanceTime, readonly(isComplete), target, seconds, delay,
    repeatCount, reverse, onStart, onUpdate, onComplete, onCompleteArgs);

namespace {

// Each curve speeds up; the others come from it by turning it around.
double cubic(double t) { return t * t * t; }
double sine(double t) { return 1 - std::cos(t * std::numbers::pi / 2); }
double quadratic(double t) { return t * t; }
double back(double t) { return t * t * (2.70158 * t - 1.70158); }

double elastic(double t)
{
    constexpr double period = 0.3;
    if (t <= 0 || t >= 1)
        return t <= 0 ? 0 : 1;
    return -std::exp2(10 * (t - 1)) * std::sin((t - 1 - period / 4) * 2 * std::numbers::pi / period);
}

double bounceOut(double t)
{
    constexpr double strength = 7.5625, step = 2.75;
    if (t < 1 / step)
        return strength * t * t;
    const auto arc
        = [&](double middle, double height) { return strength * (t - middle / step) * (t - middle / step) + height; };
    return t < 2 / step ? arc(1.5, 0.75) : t < 2.5 / step ? arc(2.25, 0.9375) : arc(2.625, 0.984375);
}
double bounce(double t) { return 1 - bounceOut(1 - t); }

template <Transition in>
double out(double t)
{
    return 1 - in(1 - t);
}
template <Transition in>
double inOut(double t)
{
    return t < 0.5 ? in(2 * t) / 2 : 1 - in(2 - 2 * t) / 2;
}
template <Transition in>
double outIn(double t)
{
    return t < 0.5 ? out<in>(2 * t) / 2 : 0.5 + in(2 * t - 1) / 2;
}

struct Curve {
    std::string_view name;
    Transition in, out, inOut, outIn;
};
template <Transition in>
constexpr Curve curve(std::string_view name)
{
    return { name, in, out<in>, inOut<in>, outIn<in> };
}
constexpr Curve curves[] = { curve<cubic>(""), curve<sine>("Sine"), curve<quadratic>("Quad"), curve<back>("Back"),
    curve<elastic>("Elastic"), curve<bounce>("Bounce") };

} // namespace

Transition transitionNamed(const Text& name)
{
    for (const Curve& curve : curves)
        for (const auto& [prefix, transition] : { std::pair{ "easeInOut", curve.inOut }, { "easeOutIn", curve.outIn },
                 { "easeIn", curve.in }, { "easeOut", curve.out } })
            if (name == std::string(prefix).append(curve.name))
                return transition;
    return [](double t) { return t; };
}

void Tween::construct(const Value& target, double seconds, const Text& transition)
{
    if (!target.isObject())
        throw Error("a tween has no object to move");
    this->target = target;
    this->seconds = std::max(0.0001, seconds);
    m_transition = transitionNamed(transition);
}

void Tween::animate(const Text& property, double end) { m_changes.push_back({ Slot(property), NAN, end }); }

void Tween::moveTo(double x, double y)
{
    animate("x", x);
    animate("y", y);
}

void Tween::scaleTo(double scale)
{
    animate("scaleX", scale);
    animate("scaleY", scale);
}

void Tween::fadeTo(double alpha) { animate("alpha", alpha); }

void Tween::advanceTime(double elapsed)
{
    if (isComplete())
        return;
    const Ref<Tween> kept = this;
    if (delay > 0) {
        delay -= elapsed;
        if (delay > 0)
            return;
        elapsed = -delay;
        delay = 0;
    }
    if (!std::exchange(m_isStarted, true)) {
        for (Change& change : m_changes)
            change.start = change.slot.get(*target.object()).number();
        if (onStart)
            onStart();
    }
    m_time = std::min(m_time + elapsed, seconds);
    const bool goesBack = reverse && m_round % 2 == 0;
    const double done = m_transition(goesBack ? 1 - m_time / seconds : m_time / seconds);
    const bool isAtEnd = m_time >= seconds && !goesBack;
    for (Change& change : m_changes)
        change.slot.set(*target.object(), isAtEnd ? change.end : change.start + (change.end - change.start) * done);
    if (onUpdate)
        onUpdate();
    if (m_time < seconds)
        return;
    if (isComplete()) {
        if (onComplete)
            onComplete.call(onCompleteArgs ? Arguments(std::span<const Value>(onCompleteArgs->items)) : Arguments());
    } else {
        ++m_round;
        m_time = 0;
    }
}
