/*
 * Runs a WorkerProgram on a detached thread and passes messages between it and the game's thread.
 * Both sides share a Link: send() fills `incoming`, run() feeds it to the program, and the
 * program's answers and exceptions wait in `outgoing` and `errors` until deliver() brings them to
 * the game's thread. One mutex guards these queues, and `changed` wakes whoever waits for a
 * message, a stop or idleness. Destroying the WorkerThread asks the program to stop but doesn't
 * wait for it.
 */
#include "device/worker_thread.h"

#include "device/device.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <thread>

// `owner` belongs to the game's thread: null as soon as nobody may hear of the worker.
struct WorkerThread::Link : std::enable_shared_from_this<Link> {
    Link(Device& device, WorkerThread* owner, std::unique_ptr<WorkerProgram> program)
        : device(device),
          owner(owner),
          program(std::move(program))
    {
    }

    void run()
    {
        std::unique_lock lock(mutex);
        while (!isStopped) {
            // A round takes one message at most and then calls proceed() once, so longer work and
            // messages alternate: with two messages waiting, the order is receive, proceed,
            // receive, proceed.
            const bool hasMessage = !incoming.empty();
            const Plain message = hasMessage ? std::move(incoming.front()) : Plain();
            if (hasMessage)
                incoming.pop_front();
            // The program may call send() and shared(), which lock this same mutex.
            lock.unlock();
            bool goesOn = false;
            std::exception_ptr error;
            try {
                if (hasMessage)
                    program->receive(message);
                goesOn = program->proceed();
            } catch (...) {
                error = std::current_exception();
            }
            lock.lock();
            if (error)
                errors.push_back(error);
            // After an exception `goesOn` is still false, so the thread sleeps unless more
            // messages wait.
            if (goesOn || !incoming.empty())
                continue;
            isIdle = true;
            changed.notify_all();
            changed.wait(lock, [this] { return isStopped || !incoming.empty(); });
        }
        isIdle = true;
        changed.notify_all();
    }

    void stop()
    {
        const std::lock_guard lock(mutex);
        // Set under the mutex, or run() could miss the wake-up between testing its condition and
        // falling asleep.
        isStopped = true;
        changed.notify_all();
    }

    Device& device;
    WorkerThread* owner;
    std::unique_ptr<WorkerProgram> program;
    std::mutex mutex;
    std::mutex held;
    std::condition_variable changed;
    std::deque<Plain> incoming;
    std::vector<Plain> outgoing;
    std::vector<std::exception_ptr> errors;
    std::map<std::string, std::shared_ptr<const std::string>> shared;
    std::atomic<bool> isStopped = false;
    bool isIdle = false;
};

// The game's end

WorkerThread::WorkerThread(Device& device, std::unique_ptr<WorkerProgram> program)
    : m_link(std::make_shared<Link>(device, this, std::move(program)))
{
    // Before the thread starts, since the program uses it from there; in the program's own
    // constructor it is still null.
    m_link->program->m_link = m_link.get();
    std::thread([link = m_link] { link->run(); }).detach(); // Who waited for it would stand still.
}

WorkerThread::~WorkerThread()
{
    m_link->owner = nullptr;
    m_link->stop();
}

void WorkerThread::send(Plain message)
{
    const std::lock_guard lock(m_link->mutex);
    m_link->incoming.push_back(std::move(message));
    // Cleared here rather than in run(), so that wait() right after a send doesn't return before
    // the thread has woken.
    m_link->isIdle = false;
    m_link->changed.notify_all();
}

void WorkerThread::share(const std::string& name, std::shared_ptr<const std::string> bytes)
{
    const std::lock_guard lock(m_link->mutex);
    if (bytes)
        m_link->shared[name] = std::move(bytes);
    else
        m_link->shared.erase(name);
}

// The program's end

void WorkerProgram::send(Plain message) const
{
    const std::lock_guard lock(m_link->mutex);
    m_link->outgoing.push_back(std::move(message));
}

std::shared_ptr<const std::string> WorkerProgram::shared(const std::string& name) const
{
    const std::lock_guard lock(m_link->mutex);
    const auto found = m_link->shared.find(name);
    return found == m_link->shared.end() ? nullptr : found->second;
}

bool WorkerProgram::isStopped() const { return m_link->isStopped; }

std::unique_lock<std::mutex> WorkerProgram::hold() const { return std::unique_lock(m_link->held); }

// All workers

WorkerThreads::~WorkerThreads()
{
    for (const auto& link : m_links) {
        link->stop();
        // Blocks while the program keeps what hold() gave it, not until its thread has ended.
        const std::lock_guard lock(link->held);
    }
}

std::unique_ptr<WorkerThread> WorkerThreads::start(Device& device, std::unique_ptr<WorkerProgram> program)
{
    auto worker = std::make_unique<WorkerThread>(device, std::move(program));
    m_links.push_back(worker->m_link);
    return worker;
}

void WorkerThreads::wait()
{
    for (const auto& link : m_links)
        if (link->owner) {
            std::unique_lock lock(link->mutex);
            link->changed.wait(lock, [&] { return link->isIdle; });
        }
}

void WorkerThreads::deliver()
{
    // A copy, since a callback may start another worker and so change m_links.
    for (const auto& link : std::vector(m_links)) {
        std::vector<Plain> messages;
        std::vector<std::exception_ptr> errors;
        {
            const std::lock_guard lock(link->mutex);
            messages.swap(link->outgoing);
            errors.swap(link->errors);
        }
        // Told without the mutex, because a callback may send(), and `owner` is tested anew since
        // it may end the worker.
        for (const Plain& message : messages)
            if (link->owner)
                link->device.tell(link->owner->onMessage, message);
        for (const std::exception_ptr& error : errors)
            link->device.guard([&] { std::rethrow_exception(error); });
    }
    std::erase_if(m_links, [](const auto& link) {
        const std::lock_guard lock(link->mutex);
        return !link->owner && link->isIdle;
    });
}
