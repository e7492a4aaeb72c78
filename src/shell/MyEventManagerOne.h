// What one owner listens for on the hub. Its destroyF drops everything.

#pragma once

#include "shell/MyEventManager.h"

class MyEventManagerOne final : public Object {
public:
    void construct(); // Throws when there is no frame loop.
    void destroyF();

    // Listeners are called in their order, with the stored and the dispatched value as far as there are any. One that
    // is added twice is called twice.
    void addListenerF(const Text& name, const Function& fun, const Value& stored = {}, bool once = false);
    void removeListenerF(const Text& name, const Function& fun);
    void dispatchF(const Text& name, const Value& value = {});
    bool haveListener(const Text& name) const; // True for a listener of any owner.

private:
    void relay(const Text& name, const Value& value);
    void forgetIfEmpty(const Text& name);

    MyEventManager::Listeners m_listeners;
    std::vector<std::function<void()>> m_waiting; // The requests made during a pass.
    bool m_isInPass = false;
};

template <>
Class& classOf<MyEventManagerOne>();
