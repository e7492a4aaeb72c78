// Events and who hears them.

#pragma once

#include "object/class.h"

class EventDispatcher;

class Event : public Object {
public:
    static constexpr const char* ADDED = "added";
    static constexpr const char* REMOVED = "removed";
    static constexpr const char* ADDED_TO_STAGE = "addedToStage";
    static constexpr const char* REMOVED_FROM_STAGE = "removedFromStage";
    static constexpr const char* ENTER_FRAME = "enterFrame";
    static constexpr const char* COMPLETE = "complete";
    static constexpr const char* RESIZE = "resize";

    void construct(const Text& type, bool bubbles = false, const Value& data = nullptr);
    void stopPropagation() { isStopped = true; } // The ancestors do not hear it.
    void stopImmediatePropagation() { isStopped = isStoppedAtOnce = true; } // Later listeners here do not either.
    void preventDefault() { isDefaultPrevented = true; }

    Text type;
    bool bubbles = false;
    Value data;
    Ref<EventDispatcher> target;
    Ref<EventDispatcher> currentTarget;
    bool isStopped = false;
    bool isStoppedAtOnce = false;
    bool isDefaultPrevented = false;
};

// Listeners are called in the order of their registration, with nothing, the event, or the event and its data, by the
// number of parameters that they declare. One that is registered twice is called once.
class EventDispatcher : public Object {
public:
    virtual void addEventListener(const Text& type, const Function& listener);
    virtual void removeEventListener(const Text& type, const Function& listener);
    virtual void removeEventListeners(const Text& type = nullptr);
    virtual bool hasEventListener(const Text& type, const Function& listener = nullptr) const;
    virtual void dispatchEvent(const Ref<Event>& event);
    void dispatchEventWith(const Text& type, bool bubbles = false, const Value& data = nullptr);

    void hear(const Ref<Event>& event); // Calls the listeners of this object alone.

protected:
    virtual EventDispatcher* bubblesTo() const { return nullptr; }

private:
    struct Listener {
        Text type;
        Function function;
    };
    std::vector<Listener> m_listeners;
};

template <>
Class& classOf<Event>();
template <>
Class& classOf<EventDispatcher>();
