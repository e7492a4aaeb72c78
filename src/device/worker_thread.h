// Programs on threads of their own. The game sends them messages and gets others, between frames. Who ends a worker
// waits for nothing: its program stops as soon as it can, and nobody hears of it any more.
//
//     const auto worker = Device::current().startWorker(std::make_unique<Painter>());
//     worker->onMessage = [](const Plain& message) { ... };
//     worker->send("paint");

#pragma once

#include "device/plain.h"

#include <functional>
#include <memory>
#include <mutex>

class Device;
class WorkerProgram;

class WorkerThread {
public:
    WorkerThread(Device&, std::unique_ptr<WorkerProgram>);
    ~WorkerThread();

    void send(Plain message);
    void share(const std::string& name, std::shared_ptr<const std::string> bytes); // Null takes it back.

    std::function<void(const Plain& message)> onMessage;

private:
    friend WorkerProgram;
    friend class WorkerThreads;
    struct Link;
    std::shared_ptr<Link> m_link;
};

// Runs on its thread, where nothing may be touched that is counted by reference.
class WorkerProgram {
public:
    virtual ~WorkerProgram() = default;
    virtual void receive(const Plain& message) = 0;
    virtual bool proceed() { return false; } // Does a piece of longer work, between messages; false if there is none.

protected:
    void send(Plain message) const;
    std::shared_ptr<const std::string> shared(const std::string& name) const; // Null if there is nothing of that name.
    bool isStopped() const; // Longer work looks often.
    // The program's end waits while this is held: for calls into libraries that would not outlive it.
    std::unique_lock<std::mutex> hold() const;

private:
    friend WorkerThread;
    WorkerThread::Link* m_link = nullptr;
};

// The workers of a device.
class WorkerThreads {
public:
    ~WorkerThreads();
    std::unique_ptr<WorkerThread> start(Device&, std::unique_ptr<WorkerProgram>);
    void wait(); // Until none has anything left to do.
    void deliver();

private:
    std::vector<std::shared_ptr<WorkerThread::Link>> m_links;
};
