#include "device/timers.h"

#include "device/device.h"

Timer Timers::add(double due, double period, std::function<void()> callback)
{
    Timer timer;
    timer.m_entry = std::make_shared<Timer::Entry>(Timer::Entry{ due, period, std::move(callback) });
    m_entries.push_back(timer.m_entry);
    return timer;
}

void Timers::run(double time, Device& device)
{
    std::erase_if(m_entries, [](const auto& entry) { return entry.expired(); });
    const std::size_t count = m_entries.size(); // What a callback adds waits for the next frame.
    while (true) {
        std::shared_ptr<Timer::Entry> next;
        for (std::size_t index = 0; index < count; ++index)
            if (const auto entry = m_entries[index].lock();
                entry && entry->callback && entry->due <= time && (!next || entry->due < next->due))
                next = entry;
        if (!next)
            return;
        if (next->period == 0) {
            device.guard(std::exchange(next->callback, nullptr));
            continue;
        }
        // A standstill is made up for by a second at most, else a slow callback would never catch up.
        next->due = std::max(next->due, time - 1000) + next->period;
        device.guard(next->callback);
    }
}
