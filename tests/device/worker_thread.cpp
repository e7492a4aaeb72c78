#include "device/worker_thread.h"

#include "device/hand/hand_device.h"

#include <atomic>
#include <gtest/gtest.h>
#include <thread>

namespace {

using namespace std::chrono_literals;

// Counts down what it is sent, a number at a time; meanwhile it answers others.
struct Counter : WorkerProgram {
    void receive(const Plain& message) override
    {
        if (message.isText())
            throw std::runtime_error("no number: " + message.text);
        left = std::max(left, message.number);
        send("got " + std::to_string(static_cast<int>(message.number)));
    }
    bool proceed() override
    {
        if (left > 0)
            send(left--);
        return left > 0;
    }
    double left = 0;
};

// Works on for a while, whatever happens.
struct Sleeper : WorkerProgram {
    Sleeper(std::atomic<int>& state, bool isDelicate) : state(state), isDelicate(isDelicate) { }
    void receive(const Plain&) override
    {
        const auto held = isDelicate ? hold() : std::unique_lock<std::mutex>();
        state = 1;
        std::this_thread::sleep_for(300ms);
        state = 2;
    }
    std::atomic<int>& state;
    bool isDelicate;
};

} // namespace

TEST(WorkerThread, AnswersBetweenFramesAlsoDuringLongerWork)
{
    HandDevice device;
    std::string heard;
    device.onError = [&](const std::exception& error) { heard += error.what(); };
    const auto worker = device.startWorker(std::make_unique<Counter>());
    worker->onMessage
        = [&](const Plain& message) { heard += message.text + std::to_string(int(message.number)) + " "; };
    worker->send(3.0);
    EXPECT_EQ(heard, "");
    device.step();
    EXPECT_EQ(heard, "got 30 3 2 1 ");
    heard.clear();
    worker->send("a text");
    worker->send(1.0);
    device.step();
    EXPECT_EQ(heard, "got 10 1 no number: a text");
}

TEST(WorkerThread, IsNotWaitedForUnlessItsLibrariesAreInUse)
{
    for (const bool isDelicate : { false, true }) {
        static std::atomic<int> state; // It lives as long as the thread does.
        state = 0;
        auto device = std::make_unique<HandDevice>();
        auto worker = device->startWorker(std::make_unique<Sleeper>(state, isDelicate));
        worker->onMessage = [](const Plain&) { FAIL(); };
        worker->send(1.0);
        while (state == 0)
            std::this_thread::yield();
        worker.reset();
        EXPECT_EQ(state, 1);
        device->step();
        EXPECT_EQ(state, 1) << "a frame does not wait for one that was ended";
        device.reset();
        EXPECT_EQ(state, isDelicate ? 2 : 1);
        while (state != 2)
            std::this_thread::yield();
    }
}
