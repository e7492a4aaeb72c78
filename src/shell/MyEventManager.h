// The hub of named events. Owners listen through a MyEventManagerOne, which drops all at once.

#pragma once

#include "object/class.h"

#include <deque>
#include <map>

class MyEventManager final : public Object {
public:
    // By the number of its parameters a listener is called with nothing; the stored value, else the dispatched one,
    // else null; or both. What is asked for during a dispatch happens after it, in the order in which it was asked.
    void dispatchF(const Text& name, const Value& value = {});
    void addListenF(const Text& name, const Function& fun, const Value& stored = {}, bool once = false);
    void removeListenF(const Text& name, const Function& fun = nullptr); // Every listener without one.
    int haveListener(const Text& name) const;
    void destroyF();

private:
    struct Listener {
        Function function;
        Value stored;
        bool isOnce;
    };

    void dispatchNow(const std::string& name, const Value& value);

    std::map<std::string, std::vector<Listener>, std::less<>> m_listeners;
    std::deque<std::function<void()>> m_waiting;
    bool m_isDispatching = false;
};

template <>
Class& classOf<MyEventManager>();
