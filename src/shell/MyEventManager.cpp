#include "shell/MyEventManager.h"

#include "object/statics.h"

REFLECT(MyEventManager, Object, dispatchF, addListenF, removeListenF, haveListener);

static const Statics statics(Lifetime::Run, MyEventManager::onDispatch);

void MyEventManager::Listener::callWithWhatIsThere(const Value& value) const
{
    const bool hasStored = !stored.isAbsent();
    if (hasStored && !value.isAbsent())
        function(stored, value);
    else if (hasStored || !value.isAbsent())
        function(hasStored ? stored : value);
    else if (function.parameters() == 1)
        function(nullptr);
    else
        function();
}

void MyEventManager::dispatchF(const Text& name, const Value& value)
{
    carryOut([=, this] { callListeners(name, value); });
}

void MyEventManager::addListenF(const Text& name, const Function& fun, const Value& stored, bool once)
{
    carryOut([=, this] {
        std::vector<Listener>& listeners = m_listeners[name.string()];
        const auto known = std::ranges::find(listeners, fun, &Listener::function);
        if (known != listeners.end())
            *known = { fun, stored, once };
        else
            listeners.push_back({ fun, stored, once });
    });
}

void MyEventManager::removeListenF(const Text& name, const Function& fun)
{
    carryOut([=, this] {
        const auto found = m_listeners.find(name.view());
        if (found == m_listeners.end())
            return;
        std::erase_if(found->second, [&](const Listener& listener) { return !fun || listener.function == fun; });
        if (found->second.empty())
            m_listeners.erase(found);
    });
}

int MyEventManager::haveListener(const Text& name) const
{
    const auto found = m_listeners.find(name.view());
    return found != m_listeners.end() ? static_cast<int>(found->second.size()) : 0;
}

void MyEventManager::destroyF()
{
    for (auto& [name, listeners] : m_listeners)
        listeners.clear();
    retire();
}

// A listener that throws ends its dispatch, not what still waits; its error goes on to the caller.
void MyEventManager::carryOut(std::function<void()> request)
{
    m_waiting.push_back(std::move(request));
    if (std::exchange(m_isBusy, true))
        return;
    const Ref<MyEventManager> kept(this);
    std::exception_ptr error;
    while (!m_waiting.empty()) {
        const std::function<void()> next = std::move(m_waiting.front());
        m_waiting.pop_front();
        try {
            next();
        } catch (...) {
            if (!error)
                error = std::current_exception();
        }
    }
    m_isBusy = false;
    if (error)
        std::rethrow_exception(error);
}

void MyEventManager::callListeners(const Text& name, const Value& value)
{
    if (onDispatch)
        onDispatch(name);
    const auto found = m_listeners.find(name.view());
    if (found == m_listeners.end())
        return;
    for (std::size_t index = 0; index < found->second.size(); ++index) {
        const Listener listener = found->second[index];
        const Function& function = listener.function;
        if (function.parameters() > 2)
            throw Error("过多的参数");
        if (function.isVariadic())
            listener.callWithWhatIsThere(value);
        else if (function.parameters() == 0)
            function();
        else if (function.parameters() == 2)
            function(listener.stored, value);
        else
            function(!listener.stored.isAbsent() ? listener.stored : !value.isAbsent() ? value : Value(nullptr));
        if (listener.isOnce)
            removeListenF(name, function);
    }
}
