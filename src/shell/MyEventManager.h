// The hub of named events. Owners listen through a MyEventManagerOne, which drops all at once.

#pragma once

#include "object/class.h"

#include <deque>
#include <map>

class MyEventManager final : public Object {
public:
    // What is asked for during a dispatch happens after it, in the order in which it was asked. By the number of its
    // parameters a listener is called with nothing; the stored value, else the dispatched one, else null; or both.
    void dispatchF(const Text& name, const Value& value = {});
    void addListenF(const Text& name, const Function& fun, const Value& stored = {}, bool once = false);
    void removeListenF(const Text& name, const Function& fun = nullptr); // `fun`: null removes every listener.
    int haveListener(const Text& name) const;
    void destroyF();

    static inline std::function<void(const Text& name)> onDispatch; // Called for whoever watches the game from outside.

    struct Listener {
        Function function;
        Value stored;
        bool isOnce;

        void callWithWhatIsThere(const Value& value) const; // A single parameter gets null if nothing is.
    };
    // The listeners by event name. During a walk over a name's list, destroyF only empties it.
    using Listeners = std::map<std::string, std::vector<Listener>, std::less<>>;

private:
    void carryOut(std::function<void()> request);
    void callListeners(const Text& name, const Value& value);

    Listeners m_listeners;
    std::deque<std::function<void()>> m_waiting;
    bool m_isBusy = false;
};

template <>
Class& classOf<MyEventManager>();
