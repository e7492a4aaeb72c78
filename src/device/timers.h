// Timers that follow the frame's time and go on in the background.

#pragma once

#include <functional>
#include <memory>
#include <vector>

class Device;

// Cancels its timer when it goes.
class Timer {
public:
    Timer() = default;
    void stop() { m_entry.reset(); }
    explicit operator bool() const { return m_entry && m_entry->callback; } // Whether it will fire.

private:
    friend class Timers;
    struct Entry {
        double due = 0;
        double period = 0; // 0 for once.
        std::function<void()> callback;
    };

    std::shared_ptr<Entry> m_entry;
};

class Timers {
public:
    Timer add(double due, double period, std::function<void()> callback);
    void run(double time, Device&); // Calls what is due, the earliest first.

private:
    std::vector<std::weak_ptr<Timer::Entry>> m_entries;
};
