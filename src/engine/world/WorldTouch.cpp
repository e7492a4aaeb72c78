#include "engine/world/WorldTouch.h"

#include "engine/base/QHitCheck.h"
#include "engine/base/Util.h"
#include "engine/world/FloorSprite.h"
#include "engine/world/QWorld.h"
#include "engine/world/WorldSprite.h"
#include "shell/warn.h"

static auto lastOf(const std::vector<Value>& registrations, const char* key, const Value& display)
{
    return std::find_if(
        registrations.rbegin(), registrations.rend(), [&](const Value& entry) { return entry[key] == display; });
}

static void removeLast(std::vector<Value>& registrations, const char* key, const Value& display)
{
    if (const auto last = lastOf(registrations, key, display); last != registrations.rend())
        registrations.erase(last.base() - 1);
}

void WorldTouch::disposeTouch()
{
    for (const Value& entry : std::exchange(m_asked, {}))
        if (auto* display = entry["d"].as<DisplayObject>())
            display->removeEventListener(Event::REMOVED_FROM_STAGE, m_onLeave);
    m_onLeave = nullptr;
}

// Who asked for touches

void WorldTouch::addTouchDisplay(
    const Ref<DisplayObject>& display, const Function& callback, const Ref<List>& arguments)
{
    m_asked.push_back(
        record({ { "d", display }, { "retFun", callback }, { "argas", arguments ? arguments : list() } }));
    if (!m_onLeave)
        m_onLeave
            = whileAlive(&m_world, [this](const Ref<Event>& event) { removeLast(m_asked, "d", Value(event->target)); });
    display->addEventListener(Event::REMOVED_FROM_STAGE, m_onLeave);
}

Value WorldTouch::getTouchDisplay(const Ref<DisplayObject>& display) const
{
    const auto last = lastOf(m_asked, "d", display);
    return last == m_asked.rend() ? Value(nullptr) : *last;
}

void WorldTouch::removeTouchDisplay(const Ref<DisplayObject>& display) { removeLast(m_asked, "d", display); }

void WorldTouch::addTouchGameSprite(const Ref<WorldSprite>& sprite, const Function& callback, const Value& value)
{
    m_asked.push_back(record({ { "gs", sprite }, { "retFun", callback }, { "cs", value } }));
}

void WorldTouch::removeTouchGameSprite(const Ref<WorldSprite>& sprite) { removeLast(m_asked, "gs", sprite); }

// Touches

bool WorldTouch::touchHandle(const Ref<TouchEvent>& event)
{
    const Ref<DisplayObject> target = dynamic_cast<DisplayObject*>(event->currentTarget.get());
    const Ref<TouchPoint> touch = event->getTouch(target, TouchPoint::BEGAN);
    if (!touch)
        return false;
    const Point place{ touch->globalX, touch->globalY };
    return setTouchPoint(m_world.mosterSp->globalToLocal(place), place);
}

bool WorldTouch::setTouchPoint(const Point& point, const Value& globalPoint, int checkType)
{
    const Point place = globalPoint.isAbsent() ? m_world.mosterSp->localToGlobal(point) : Point::fromValue(globalPoint);
    if (checkType != 1) {
        std::vector<Value> all = m_asked; // Sprites are asked first, and of all the last who came.
        std::ranges::stable_partition(
            all, [](const Value& entry) { return !entry["d"].as<WorldSprite>() && !entry["gs"].as<WorldSprite>(); });
        for (auto entry = all.rbegin(); entry != all.rend(); ++entry)
            if (offer(*entry, place))
                return true;
    }
    const Text name = m_world.placeToTouch(point.x);
    if (name)
        m_world.dispatchEventWith(EVENT_IN, false, name);
    return static_cast<bool>(name);
}

bool WorldTouch::offer(const Value& registration, const Point& place)
{
    const Value display = registration[registration.has("gs") ? "gs" : "d"];
    if (!QHitCheck::checkHitDisplay(display.as<DisplayObject>(), place.x, place.y))
        return false;
    std::vector<Value> given{ display };
    if (registration.has("gs"))
        given.push_back(registration["cs"]);
    else if (const Value copy = Util::clone(registration["argas"]); const auto* more = copy.as<List>())
        given.insert(given.end(), more->items.begin(), more->items.end());
    try {
        return registration["retFun"].function().call(std::span<const Value>(given)) == Value(true);
    } catch (const std::runtime_error& error) {
        warn({ error.what() });
        return false;
    }
}
