#include "shell/MainManagerOne.h"

#include "object/finally.h"
#include "object/numbers.h"
#include "shell/Config.h"

REFLECT(MainManagerOne, Object, addEnterFrameFun, addEnterSecondFun, removeEnterFrameFun, removeEnterSecondFun,
    add_delayFunction, remove_delayFunction, MM);

void MainManagerOne::construct()
{
    if (!MainManager::_instence)
        throw Error("无法新建");
    MM = MainManager::_instence;
}

void MainManagerOne::destroyF()
{
    MM->removeEnterFrameFun(bind<&MainManagerOne::onFrame>(this));
    MM->removeEnterFrameFun(bind<&MainManagerOne::onDelays>(this));
    m_functions.clear();
    m_seconds.clear();
    m_delays.clear();
    m_waiting.clear();
    retire();
}

void MainManagerOne::addEnterFrameFun(const Function& fun)
{
    if (!fun)
        return;
    whenIdle([=, this] {
        hook();
        if (std::ranges::find(m_functions, fun) == m_functions.end())
            m_functions.push_back(fun);
    });
}

void MainManagerOne::addEnterSecondFun(const Function& fun)
{
    if (!fun)
        return;
    whenIdle([=, this] {
        hook();
        if (std::ranges::find(m_seconds, fun, &Second::function) == m_seconds.end())
            m_seconds.push_back({ fun });
    });
}

void MainManagerOne::removeEnterFrameFun(const Function& fun)
{
    whenIdle([=, this] {
        if (std::erase(m_functions, fun) == 0)
            removeEnterSecondFun(fun);
    });
}

void MainManagerOne::removeEnterSecondFun(const Function& fun)
{
    for (Second& second : m_seconds)
        if (second.function == fun)
            second = {};
}

void MainManagerOne::add_delayFunction(const Function& fun, double delay, const Value& val)
{
    if (isRetired() || !fun)
        return;
    if (m_delays.empty())
        MM->addEnterFrameFun(bind<&MainManagerOne::onDelays>(this));
    m_delays.push_back({ fun, toUint32(delay), val });
}

void MainManagerOne::remove_delayFunction(const Function& f)
{
    const auto first = std::ranges::find(m_delays, f, &DelayedCall::function);
    if (first != m_delays.end())
        *first = {};
}

void MainManagerOne::whenIdle(std::function<void()> request)
{
    if (isRetired())
        return;
    if (m_isInPass)
        m_waiting.push_back(std::move(request));
    else
        request();
}

void MainManagerOne::hook()
{
    if (!std::exchange(m_isHooked, true))
        MM->addEnterFrameFun(bind<&MainManagerOne::onFrame>(this));
}

void MainManagerOne::onFrame()
{
    m_isInPass = true;
    const Finally leave([this] {
        m_isInPass = false;
        for (const auto& request : std::exchange(m_waiting, {}))
            request();
        std::erase_if(m_seconds, [](const Second& second) { return !second.function; });
        if (m_functions.empty() && m_seconds.empty()) {
            MM->removeEnterFrameFun(bind<&MainManagerOne::onFrame>(this));
            m_isHooked = false;
        }
    });
    for (std::size_t index = 0; index < m_functions.size(); ++index) {
        const Function fun = m_functions[index];
        fun();
    }
    for (std::size_t index = 0; index < m_seconds.size(); ++index)
        if (const Function fun = m_seconds[index].function; fun && m_seconds[index].count++ >= Config::playSpeedTrue) {
            m_seconds[index].count = 0;
            fun();
        }
}

void MainManagerOne::onDelays()
{
    if (m_delays.empty()) {
        MM->removeEnterFrameFun(bind<&MainManagerOne::onDelays>(this));
        return;
    }
    for (std::size_t index = 0, count = m_delays.size(); index < count; ++index) {
        const DelayedCall call = m_delays[index];
        if (!call.function || m_delays[index].framesLeft-- > 0)
            continue;
        call.run();
        if (isRetired())
            return;
        m_delays[index] = {};
    }
    std::erase_if(m_delays, [](const DelayedCall& call) { return !call.function; });
}
