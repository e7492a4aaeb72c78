#include "shell/MyEventManagerOne.h"

#include "object/finally.h"
#include "shell/MainManager.h"

REFLECT(MyEventManagerOne, Object, addListenerF, removeListenerF, dispatchF, haveListener);

namespace {

Ref<MyEventManager> hub() { return MainManager::_instence ? MainManager::_instence->MEM : nullptr; }

} // namespace

void MyEventManagerOne::construct()
{
    if (!MainManager::_instence)
        throw Error("无法新建");
}

void MyEventManagerOne::destroyF()
{
    for (auto& [name, listeners] : m_listeners) {
        if (hub())
            hub()->removeListenF(name, bind<&MyEventManagerOne::relay>(this));
        listeners.clear();
    }
    retire();
}

void MyEventManagerOne::addListenerF(const Text& name, const Function& fun, const Value& stored, bool once)
{
    if (isRetired() || !hub() || !fun)
        return;
    if (m_isInPass) {
        m_waiting.push_back([=, this] { addListenerF(name, fun, stored, once); });
        return;
    }
    const auto [found, isNew] = m_listeners.try_emplace(name.string());
    if (isNew)
        hub()->addListenF(name, bind<&MyEventManagerOne::relay>(this), name);
    found->second.push_back({ fun, stored, once });
}

void MyEventManagerOne::removeListenerF(const Text& name, const Function& fun)
{
    if (m_isInPass) {
        m_waiting.push_back([=, this] { removeListenerF(name, fun); });
        return;
    }
    const auto found = m_listeners.find(name.view());
    if (found == m_listeners.end())
        return;
    std::erase_if(found->second, [&](const auto& listener) { return listener.function == fun; });
    forgetIfEmpty(name);
}

void MyEventManagerOne::dispatchF(const Text& name, const Value& value)
{
    if (hub())
        hub()->dispatchF(name, value);
}

bool MyEventManagerOne::haveListener(const Text& name) const { return hub() && hub()->haveListener(name) > 0; }

void MyEventManagerOne::relay(const Text& name, const Value& value)
{
    const auto found = m_listeners.find(name.view());
    if (found == m_listeners.end())
        return;
    m_isInPass = true;
    const Finally leave([&] {
        m_isInPass = false;
        for (const auto& request : std::exchange(m_waiting, {}))
            request();
        forgetIfEmpty(name);
    });
    std::vector<MyEventManager::Listener>& listeners = found->second;
    for (std::size_t index = 0; index < listeners.size();) {
        const MyEventManager::Listener listener = listeners[index];
        listener.callWithWhatIsThere(value);
        if (!listener.isOnce)
            ++index;
        else if (!isRetired())
            listeners.erase(listeners.begin() + static_cast<std::ptrdiff_t>(index));
    }
}

void MyEventManagerOne::forgetIfEmpty(const Text& name)
{
    const auto found = m_listeners.find(name.view());
    if (found == m_listeners.end() || !found->second.empty())
        return;
    m_listeners.erase(found);
    if (hub())
        hub()->removeListenF(name, bind<&MyEventManagerOne::relay>(this));
}
