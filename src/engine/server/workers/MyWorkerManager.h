// Programs that work for the game on threads of their own. They are sent an operation and its value, and answer with an
// event and its value, between frames:
//
//     const auto workers = MyWorkerManager::getInstance();
//     workers->addEventListener("二维码解析结果", [](const Value& text) { ... });
//     workers->addNewWorker("reader", make<Bytes>("IOSWorkerTest"), [=] {
//         workers->onSendToWorker("reader", "解析二维码", record({ { "bd", picture } }));
//     });

#pragma once

#include "device/worker_thread.h"
#include "engine/server/HttpCall.h"
#include "object/bytes.h"

class MyWorkerManager final : public Object {
public:
    static Ref<MyWorkerManager> getInstance();
    void destroyF(); // Ends all workers.

    // `module` has the name of a program: in bytes, in a file of the package or at an address. `callback` gets the
    // worker's name, a number if none is given, or null when there is no such program.
    void addNewWorker(const Text& name, const Value& module, const Function& callback = nullptr);
    void removeWorker(const Text& name); // Nobody waits for it, and nobody hears of it.
    void onSendToWorker(
        const Text& name, const Text& operation, const Value& value = nullptr); // Without a name, to all.

    // The listener gets the value, then also the bound one if there is one, or what of them there is.
    void addEventListener(
        const Text& event, const Function& listener, const Value& bound = nullptr, bool isOnce = true);
    void removeEventListener(const Text& event, const Function& listener = nullptr); // Without one, the first.

    // Bytes that a worker finds by a name. False if there is no such worker.
    bool onAddNewShareByte(const Text& worker, const Text& property, const Value& value);
    bool onRemoveShareByte(const Text& worker, const Text& property, const Value& value = nullptr);

    Function FunLog; // Gets what is to be logged. Without it, the game's log does.

private:
    struct Listener {
        Text event;
        Function function;
        Value bound;
        bool isOnce;
    };

    void start(const Text& name, const std::string& program, const Function& callback);
    void hear(const Text& name, const Plain& message);
    void tellListeners(const Text& event, const Value& value);
    void log(Arguments) const;

    std::map<std::string, std::unique_ptr<WorkerThread>> m_workers;
    int m_lastNumber = 0;
    std::vector<Listener> m_listeners;
    int m_telling = 0; // While listeners are called, changes of them wait.
    std::vector<std::function<void()>> m_changes;
};

template <>
Class& classOf<MyWorkerManager>();
