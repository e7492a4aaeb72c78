// What one owner listens for on the hub. Its destroyF drops everything.

#pragma once

#include "object/class.h"

#include <map>

class MyEventManagerOne final : public Object {
public:
    void construct(); // Throws when there is no frame loop.
    void destroyF();

    // Called with the stored and the dispatched value, as far as there are any.
    void addListenerF(const Text& name, const Function& fun, const Value& stored = {}, bool once = false);
    void removeListenerF(const Text& name, const Function& fun);
    void dispatchF(const Text& name, const Value& value = {});
    bool haveListener(const Text& name) const; // From any owner.

private:
    struct Listener {
        Function function;
        Value stored;
        bool isOnce;
    };

    void relay(const Text& name, const Value& value);

    std::map<std::string, std::vector<Listener>, std::less<>> m_listeners;
    std::vector<std::function<void()>> m_waiting; // Asked for during a pass.
    bool m_isInPass = false;
};

template <>
Class& classOf<MyEventManagerOne>();
