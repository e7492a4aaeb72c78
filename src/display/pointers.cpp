/*
 * Turns queued touches and wheel turns into events for two display lists. deliver() sends the
 * wheels to the classic list, then splits the touches into passes with at most one step of a
 * finger. Each touch goes to the classic list as mouse events; those that no listener stopped go
 * on together as one touch event for the GPU list. Between calls m_pressed remembers the fingers
 * down on the GPU list, and m_lost the ends that they still have to hear.
 */
#include "display/pointers.h"

#include "device/device.h"

REFLECT(TouchPoint, Object, BEGAN, MOVED, STATIONARY, ENDED, HOVER, location, movement, isWithin, id, phase, globalX,
    globalY, previousGlobalX, previousGlobalY, target, isTaken);
REFLECT(TouchEvent, Event, TOUCH, getTouches, getTouch, touches, showsHand);
REFLECT(MouseEvent, Event, MOUSE_DOWN, MOUSE_MOVE, MOUSE_UP, CLICK, ROLL_OUT, MOUSE_WHEEL, readonly(localX),
    readonly(localY), stageX, stageY, delta);
REFLECT(KeyEvent, Event, KEY_DOWN, KEY_UP, keyCode);

Point TouchPoint::location(const DisplayObject* space) const
{
    const Point point{ globalX, globalY };
    return space ? space->globalToLocal(point) : point;
}

// Both places go through the transform that the space has now, so a movement of the space itself
// since the last touch does not count.
Point TouchPoint::movement(const DisplayObject* space) const
{
    const Point before{ previousGlobalX, previousGlobalY };
    return location(space) - (space ? space->globalToLocal(before) : before);
}

// The way was recorded when the touch began, from the target up to the stage. The answer stays the
// same when the object has been moved to another parent since.
bool TouchPoint::isWithin(const DisplayObject* object) const
{
    return std::ranges::any_of(way, [&](const Ref<DisplayObject>& station) { return station == object; });
}

// A missing target or phase leaves out that test. Resting fingers are in the list too, as
// STATIONARY, so ask for a phase to get those that changed.
Ref<List> TouchEvent::getTouches(const Ref<DisplayObject>& target, const Text& phase) const
{
    const Ref<List> found = list();
    for (const Value& touch : *touches)
        if (const auto* point = touch.as<TouchPoint>();
            (!target || point->isWithin(target.get())) && (!phase || point->phase == phase))
            found->add(touch);
    return found;
}

Ref<TouchPoint> TouchEvent::getTouch(const Ref<DisplayObject>& target, const Text& phase) const
{
    return getTouches(target, phase)->at(0).as<TouchPoint>();
}

double MouseEvent::localX() const
{
    // A target that is no display object has no space of its own; the stage's coordinates serve
    // instead.
    const auto* object = dynamic_cast<DisplayObject*>(target.get());
    return object ? object->globalToLocal({ stageX, stageY }).x : stageX;
}

double MouseEvent::localY() const
{
    const auto* object = dynamic_cast<DisplayObject*>(target.get());
    return object ? object->globalToLocal({ stageX, stageY }).y : stageY;
}

// The mark lasts until the finger is lifted, since deliverToGpu() carries it along. A new press
// makes a new TouchPoint and starts without it.
void Pointers::takeAll()
{
    for (const Ref<TouchPoint>& point : m_pressed)
        point->isTaken = true;
}

void Pointers::cover()
{
    // Fingers still down belong to what was there before, so they are taken at once. The last tap
    // is kept for isSecondTap(), which judges the presses to come; before the first tap there is
    // nothing to compare with.
    takeAll();
    if (m_tap)
        m_cover = { Device::current().runningTime(), *m_tap };
}

bool Pointers::isSecondTap(const Point& place) const
{
    // Both limits are exclusive. With a cover at time 1000 and a tap at (100, 100), a press at
    // time 1300 on (120, 110) is a second tap, about 22 away; the same press at time 1350 is not.
    constexpr double soon = 350, near = 40;
    return m_cover && Device::current().runningTime() - m_cover->time < soon && (place - m_cover->tap).length() < near;
}

// Lets the fingers that are down press once more, on whatever lies under them now: the old target
// hears an end through m_lost, then a new beginning looks for its target afresh.
void Pointers::pressAnew(const Stage& gpu)
{
    std::vector<Touch> presses;
    for (const Ref<TouchPoint>& point : m_pressed) {
        // Back to screen coordinates, as deliverToGpu() applies the inverse to what it gets.
        const Point place = gpu.toScreen() * Point{ point->globalX, point->globalY };
        m_lost.push_back({ point->id, Touch::Phase::Ended, place.x, place.y });
        presses.push_back({ point->id, Touch::Phase::Began, place.x, place.y });
    }
    // In front, so that a move or end of the same finger that already waits follows its new
    // beginning.
    m_waiting.insert(m_waiting.begin(), presses.begin(), presses.end());
}

void Pointers::deliver(Screen& screen)
{
    Device& device = Device::current(); // An error in one listener must not cost others the end of a touch.
    // The queue is emptied before the first listener runs; a wheel turn added meanwhile waits for
    // the next call.
    for (const Wheel& wheel : std::exchange(m_wheels, {})) {
        const Ref<MouseEvent> event = make<MouseEvent>(MouseEvent::MOUSE_WHEEL, true);
        event->stageX = wheel.x;
        event->stageY = wheel.y;
        event->delta = wheel.delta;
        const Ref<DisplayObject> under = screen.classic->hitTest({ wheel.x, wheel.y });
        device.guard([&] { (under ? under : Ref<DisplayObject>(screen.classic))->dispatchEvent(event); });
    }
    const bool hasGpu = screen.gpu && screen.gpu->isStarted;
    // Ends in m_lost arrive as taken, so that listeners can tell them from a real tap. The list is
    // emptied before the delivery, and an error there does not send them twice.
    const auto endLost = [&] {
        if (hasGpu && !m_lost.empty())
            device.guard([&] { deliverToGpu(*screen.gpu, std::exchange(m_lost, {}), true); });
    };
    endLost();
    while (!m_waiting.empty()) {
        // A TouchPoint has room for one phase, so two steps of a finger in one event would hide
        // the first. A began, A moved, B began, A ended becomes three passes: A and B began; A
        // moved; A ended.
        std::vector<Touch> pass, later; // One thing of each finger, in the order in which they came.
        for (const Touch& touch : m_waiting) {
            const auto sameFinger = [&](const Touch& other) { return other.finger == touch.finger; };
            const bool waits = std::ranges::any_of(pass, sameFinger);
            waits ? later.push_back(touch) : pass.push_back(touch);
        }
        // The rest goes back before listeners run. What they add, or press anew, then joins the
        // queue and is delivered by this same loop.
        m_waiting.swap(later);
        std::erase_if(pass, [&](const Touch& touch) {
            // Starts as true, so a touch still reaches the GPU list when a classic listener
            // throws.
            bool passesOn = true;
            device.guard([&] { passesOn = deliverToClassic(*screen.classic, touch); });
            passesOn = passesOn && hasGpu;
            if (!passesOn && touch.phase == Touch::Phase::Ended)
                m_lost.push_back(touch);
            return !passesOn;
        });
        endLost();
        if (hasGpu)
            device.guard([&] { deliverToGpu(*screen.gpu, pass); });
    }
}

// Plays the mouse on the classic list with one touch. A single stopped event, be it a ROLL_OUT,
// keeps the touch from the GPU list.
bool Pointers::deliverToClassic(Stage& stage, const Touch& touch)
{
    bool passesOn = true;
    const auto tell = [&](const Ref<DisplayObject>& target, const char* type, bool bubbles = true) {
        const Ref<MouseEvent> event = make<MouseEvent>(type, bubbles);
        event->stageX = touch.x;
        event->stageY = touch.y;
        (target ? target : Ref<DisplayObject>(&stage))->dispatchEvent(event);
        passesOn = passesOn && !event->isStopped;
    };
    const Ref<DisplayObject> under = stage.hitTest({ touch.x, touch.y });
    // Climbs from the object left behind and tells those that do not hold the new one. From one
    // button to another in the same panel, the button hears ROLL_OUT and the panel does not. The
    // event does not bubble, or parents would hear it for their children.
    if (const Ref<DisplayObject> left = std::exchange(m_under, under); left && left != under)
        for (DisplayObject* step = left.get(); step && step != &stage; step = step->parent().get())
            if (auto* container = dynamic_cast<Container*>(step); !container || !container->contains(under.get()))
                tell(step, MouseEvent::ROLL_OUT, false);
    switch (touch.phase) {
    case Touch::Phase::Began:
        m_down = under;
        tell(under, MouseEvent::MOUSE_DOWN);
        break;
    case Touch::Phase::Ended: {
        // A click needs the same object at press and release. Empty ground at both counts as the
        // same, and the stage gets the click.
        const Ref<DisplayObject> down = std::exchange(m_down, nullptr);
        tell(under, MouseEvent::MOUSE_UP);
        if (down == under)
            tell(under, MouseEvent::CLICK);
        break;
    }
    default:
        tell(under, MouseEvent::MOUSE_MOVE);
    }
    return passesOn;
}

// Updates the pressed points from one pass, then sends a single event with all of them. `areTaken`
// marks ends that listeners should not act upon.
void Pointers::deliverToGpu(GpuDisplay& display, std::span<const Touch> touches, bool areTaken)
{
    // Holds the stage while listeners run, even if they give the display another one.
    const Ref<Stage> kept = display.stage;
    Stage& stage = *kept;
    // The last station of a way is the stage where the touch began. Points from a former stage are
    // dropped, as their targets are not on this one.
    std::erase_if(m_pressed, [&](const Ref<TouchPoint>& point) { return point->way.back() != &stage; });
    // The loop below overwrites the phase of fingers that did something; the others stay at rest.
    for (const Ref<TouchPoint>& point : m_pressed)
        point->phase = TouchPoint::STATIONARY;
    std::vector<std::vector<Ref<DisplayObject>>> ways;
    for (const Touch& touch : touches) {
        const Point place = stage.toScreen().inverse() * Point{ touch.x, touch.y };
        const auto isFinger = [&](const Ref<TouchPoint>& point) { return point->id == touch.finger; };
        const bool startsAnew = touch.phase == Touch::Phase::Began || touch.phase == Touch::Phase::Hover;
        // A beginning replaces an old point of the same finger. Hovering looks for its target anew
        // each time, as no press ties it to one.
        if (startsAnew)
            std::erase_if(m_pressed, isFinger);
        auto pressed = std::ranges::find_if(m_pressed, isFinger);
        if (pressed == m_pressed.end()) {
            if (!startsAnew) // The touch began on the classic list, or before this display.
                continue;
            if (!display.takesManyFingers && !m_pressed.empty())
                continue;
            DisplayObject* target = stage.hitTest(place);
            pressed = m_pressed.insert(pressed, make<TouchPoint>());
            TouchPoint& point = **pressed;
            point.id = touch.finger;
            point.target = target ? target : &stage;
            // Set before the exchange below, so that the previous place equals the present one and
            // a first touch shows no movement.
            point.globalX = place.x;
            point.globalY = place.y;
            point.isTaken = touch.phase == Touch::Phase::Began && isSecondTap(place);
            for (DisplayObject* step = point.target.get(); step; step = step->parent().get())
                point.way.push_back(step);
        }
        TouchPoint& point = **pressed;
        point.previousGlobalX = std::exchange(point.globalX, place.x);
        point.previousGlobalY = std::exchange(point.globalY, place.y);
        // Indexed by Touch::Phase, so the order here must follow that enumeration.
        constexpr const char* phases[] = { TouchPoint::BEGAN, TouchPoint::MOVED, TouchPoint::ENDED, TouchPoint::HOVER };
        point.phase = phases[static_cast<int>(touch.phase)];
        point.isTaken = point.isTaken || areTaken;
        if (touch.phase == Touch::Phase::Ended)
            m_tap = place;
        ways.push_back(point.way);
    }
    if (ways.empty())
        return;
    const Ref<TouchEvent> event = make<TouchEvent>(TouchEvent::TOUCH, true);
    for (const Ref<TouchPoint>& point : m_pressed)
        event->touches->add(point);
    // The event holds its own references. Lifted and hovering points leave before the dispatch, so
    // a listener that calls takeAll() or pressAnew() meets fingers that are down, and an error
    // leaves no lifted finger behind.
    std::erase_if(m_pressed, [](const Ref<TouchPoint>& point) {
        return point->phase == TouchPoint::ENDED || point->phase == TouchPoint::HOVER;
    });
    stage.dispatchTouch(event, ways);
    // Only hovering decides about the hand; a pass of presses and moves leaves the cursor as it
    // is.
    if (std::ranges::any_of(touches, [](const Touch& touch) { return touch.phase == Touch::Phase::Hover; }))
        Device::current().showHand(event->showsHand);
}
