#include "engine/base/QSetTimeout.h"

#include "device/device.h"
#include "display/stage.h"
#include "engine/base/Util.h"
#include "engine/base/tell.h"
#include "object/statics.h"
#include "shell/Config.h"
#include "shell/warn.h"

REFLECT(QSetTimeout, Object, instance, getInstance, setTimeout, setInterval, clearTimeout, clearInterval, getNow,
    timeScale, stop, play, stopTimeout, startTimeout, now, timeoutNum, _timeScale, _isStop);

Ref<QSetTimeout> QSetTimeout::instance;
static const Statics statics(
    Lifetime::Restart, [] { QSetTimeout::dispose(); }); // The display that it follows ends, too.

Ref<QSetTimeout> QSetTimeout::getInstance()
{
    if (!instance) {
        instance = make<QSetTimeout>();
        Util::instanceManage()->add(instance);
    }
    return instance;
}

void QSetTimeout::dispose()
{
    if (const Ref<QSetTimeout> clock = std::exchange(instance, nullptr)) {
        Util::removeInstanceManage(clock);
        clock->stopTimeout();
        clock->m_timeouts.clear();
        clock->m_intervals.clear();
        clock->m_display = nullptr;
        clock->retire();
    }
}

void QSetTimeout::construct()
{
    now = Device::current().now();
    follow();
}

void QSetTimeout::follow()
{
    if (m_display)
        m_display->clock->remove(this);
    m_display = Config::NowGpu;
    if (m_display)
        m_display->clock->add(this);
}

int QSetTimeout::setTimeout(const Function& function, double delay, Arguments given)
{
    return add(m_timeouts, function, delay, given);
}

int QSetTimeout::setInterval(const Function& function, double delay, Arguments given)
{
    return add(m_intervals, function, delay, given);
}

int QSetTimeout::add(std::vector<Entry>& entries, const Function& function, double delay, Arguments given)
{
    if (!function)
        return 0;
    if (!m_display || !m_display->isStarted)
        follow();
    entries.push_back({ ++timeoutNum, now + delay, delay, function, { given.begin(), given.end() } });
    return timeoutNum;
}

template <class Entries>
static auto entryOf(Entries& entries, int id)
{
    return std::ranges::find_if(entries, [&](const auto& entry) { return entry.id == id; });
}

void QSetTimeout::clearTimeout(const Value& id)
{
    if (const auto entry = entryOf(m_timeouts, id.integer()); entry != m_timeouts.end())
        m_timeouts.erase(entry);
}

void QSetTimeout::clearInterval(const Value& id)
{
    if (const auto entry = entryOf(m_intervals, id.integer()); entry != m_intervals.end())
        m_intervals.erase(entry);
}

void QSetTimeout::stopTimeout()
{
    if (m_display)
        m_display->clock->remove(this);
    stop();
}

void QSetTimeout::startTimeout()
{
    play();
    follow();
}

void QSetTimeout::advanceTime(double seconds)
{
    if (_isStop)
        return;
    now += seconds * 1000 * _timeScale;

    // Whoever is called may set and clear others. What is set now waits for the next frame.
    const Ref<QSetTimeout> kept = this;
    const auto due = [&](const std::vector<Entry>& entries) {
        std::vector<int> ids;
        for (const Entry& entry : entries)
            if (entry.time <= now)
                ids.push_back(entry.id);
        return ids;
    };
    for (const int id : due(m_timeouts))
        if (const auto entry = entryOf(m_timeouts, id); entry != m_timeouts.end()) {
            const Entry called = std::move(*entry);
            m_timeouts.erase(entry);
            tell(called.closure, std::span(called.para));
        }
    for (const int id : due(m_intervals)) {
        const auto entry = entryOf(m_intervals, id);
        if (entry == m_intervals.end())
            continue;
        const Entry called = *entry;
        try {
            called.closure.call(std::span(called.para));
        } catch (const std::runtime_error& error) { // The call is repeated in the next frame.
            warn({ error.what() });
            continue;
        }
        if (const auto left = entryOf(m_intervals, id); left != m_intervals.end())
            left->time += left->delay;
    }
}
