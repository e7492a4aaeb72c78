/*
 * Runs work in order on one thread and hands the results back in frames. The queue has two parts:
 * the first m_doneCount tasks are done and wait for deliver(), the rest wait for run(). The mutex
 * guards both the queue and the count, but is released while work or deliveries run.
 */
#include "device/background.h"

#include "device/device.h"

Background::~Background()
{
    {
        const std::lock_guard lock(m_mutex);
        m_isEnding = true;
    }
    m_changed.notify_all();
    if (m_thread.joinable())
        m_thread.join();
}

void Background::add(std::function<void()> work, std::function<void()> delivery)
{
    {
        const std::lock_guard lock(m_mutex);
        m_tasks.push_back({ std::move(work), std::move(delivery) });
    }
    m_changed.notify_all();
    // The thread starts with the first task. It can't miss it, as run() tests the queue before it
    // sleeps.
    if (!m_thread.joinable())
        m_thread = std::thread(&Background::run, this);
}

void Background::wait()
{
    std::unique_lock lock(m_mutex);
    m_changed.wait(lock, [this] { return m_doneCount == m_tasks.size(); });
}

void Background::deliver(Device& device)
{
    std::unique_lock lock(m_mutex);
    std::size_t count = m_doneCount; // What is done meanwhile comes in a later frame.
    for (bool isFirst = true; count > 0 && (isFirst || device.hasTime()); isFirst = false, --count) {
        const Task task = std::move(m_tasks.front());
        m_tasks.pop_front();
        --m_doneCount;
        // Without the lock a delivery may call add(), and the thread can go on.
        lock.unlock();
        device.guard([&] {
            if (task.error)
                std::rethrow_exception(task.error);
            task.delivery();
        });
        lock.lock();
    }
}

void Background::run()
{
    std::unique_lock lock(m_mutex);
    while (true) {
        m_changed.wait(lock, [this] { return m_isEnding || m_doneCount < m_tasks.size(); });
        // Woken with nothing left to do, the thread must be ending.
        if (m_doneCount == m_tasks.size())
            return;
        const std::function<void()> work = std::move(m_tasks[m_doneCount].work);
        lock.unlock();
        std::exception_ptr error;
        try {
            work();
        } catch (...) {
            error = std::current_exception();
        }
        lock.lock();
        // deliver() may have removed tasks meanwhile, but it lowers the count with each. If task 1
        // was running and task 0 is gone, the count is 0 and still names the same task.
        m_tasks[m_doneCount].error = error;
        ++m_doneCount;
        m_changed.notify_all();
    }
}
