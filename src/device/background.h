// A thread for work that may block.

#pragma once

#include <condition_variable>
#include <deque>
#include <exception>
#include <functional>
#include <mutex>
#include <thread>

class Device;

class Background {
public:
    ~Background(); // Finishes all work, but delivers nothing.

    // `work` runs on the thread, `delivery` in a later frame. Only `work` may be touched there: what the other one
    // holds is counted without locks. What `work` throws is thrown again in place of the delivery.
    void add(std::function<void()> work, std::function<void()> delivery);
    void wait(); // Waits until all work is done.
    void deliver(Device&); // At least one thing a frame, and more while the frame has time.

private:
    struct Task {
        std::function<void()> work;
        std::function<void()> delivery;
        std::exception_ptr error = nullptr;
    };

    void run();

    std::mutex m_mutex;
    std::condition_variable m_changed;
    std::deque<Task> m_tasks;
    std::size_t m_doneCount = 0; // The number of tasks, from the first on, that are done.
    bool m_isEnding = false;
    std::thread m_thread;
};
