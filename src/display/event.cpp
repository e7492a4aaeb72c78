#include "display/event.h"

REFLECT(Event, Object, ADDED, REMOVED, ADDED_TO_STAGE, REMOVED_FROM_STAGE, ENTER_FRAME, COMPLETE, RESIZE, type, bubbles,
    data, target, currentTarget, stopPropagation, stopImmediatePropagation, preventDefault, isDefaultPrevented);
REFLECT(EventDispatcher, Object, addEventListener, removeEventListener, removeEventListeners, hasEventListener,
    dispatchEvent, dispatchEventWith);

void Event::construct(const Text& type, bool bubbles, const Value& data)
{
    this->type = type;
    this->bubbles = bubbles;
    this->data = data;
}

void EventDispatcher::addEventListener(const Text& type, const Function& listener)
{
    if (listener && !EventDispatcher::hasEventListener(type, listener))
        m_listeners.push_back({ type, listener });
}

void EventDispatcher::removeEventListener(const Text& type, const Function& listener)
{
    std::erase_if(m_listeners, [&](const Listener& known) { return known.type == type && known.function == listener; });
}

void EventDispatcher::removeEventListeners(const Text& type)
{
    std::erase_if(m_listeners, [&](const Listener& known) { return !type || known.type == type; });
}

bool EventDispatcher::hasEventListener(const Text& type, const Function& listener) const
{
    return std::ranges::any_of(m_listeners,
        [&](const Listener& known) { return known.type == type && (!listener || known.function == listener); });
}

void EventDispatcher::hear(const Ref<Event>& event)
{
    if (!hasEventListener(event->type))
        return;
    event->currentTarget = this;
    const std::vector<Listener> listeners = m_listeners; // Listeners may come and go, or end this object.
    for (const Listener& listener : listeners) {
        if (listener.type != event->type)
            continue;
        const Value arguments[] = { event, event->data };
        const std::size_t count = listener.function.isVariadic() ? 2 : std::min(listener.function.parameters(), 2);
        listener.function.call({ arguments, count });
        if (event->isStoppedAtOnce)
            return;
    }
}

void EventDispatcher::dispatchEvent(const Ref<Event>& event)
{
    const Ref<EventDispatcher> kept = this;
    event->target = this;
    std::vector<Ref<EventDispatcher>> way{ this }; // The way as it is now: a listener may change the tree.
    if (event->bubbles)
        for (EventDispatcher* next = bubblesTo(); next; next = next->bubblesTo())
            way.push_back(next);
    for (const Ref<EventDispatcher>& station : way) {
        station->hear(event);
        if (event->isStopped)
            break;
    }
    event->currentTarget = nullptr;
}

void EventDispatcher::dispatchEventWith(const Text& type, bool bubbles, const Value& data)
{
    if (bubbles || hasEventListener(type))
        dispatchEvent(make<Event>(type, bubbles, data));
}
