/*
 * Holds the one device of the process and drives its frames. Events gather through input() until
 * runFrame() sets the clock and delivers input, finished work, sounds and timers, then calls
 * onFrame. Callbacks go through guard(), so that one that throws doesn't keep the others from
 * running while onError is set.
 */
#include "device/device.h"

#include "device/background.h"
#include "device/worker_thread.h"
#include "object/date.h"

#include <algorithm>
#include <chrono>
#include <cmath>

static Device* running = nullptr;

Device& Device::current()
{
    if (!running)
        throw Error("There is no device");
    return *running;
}

bool Device::exists() { return running; }

Device::Device(double startDate)
    : m_startDate(startDate),
      m_background(std::make_unique<Background>()),
      m_workers(std::make_unique<WorkerThreads>())
{
    // Throwing here doesn't run ~Device(), so `running` keeps pointing to the first device.
    if (running)
        throw Error("There is a device already");
    running = this;
    // The function stays in Date after the device has gone, so it tests for one each time and
    // gives 0 without it.
    Date::now = [] { return exists() ? running->now() : 0; };
}

Device::~Device() { running = nullptr; }

void Device::workLater(std::function<void()> work, std::function<void()> delivery)
{
    m_background->add(std::move(work), std::move(delivery));
}

std::unique_ptr<WorkerThread> Device::startWorker(std::unique_ptr<WorkerProgram> program)
{
    return m_workers->start(*this, std::move(program));
}

double Device::stopwatch()
{
    const auto now = std::chrono::steady_clock::now().time_since_epoch();
    return std::chrono::duration<double, std::milli>(now).count();
}

// Half a frame is about 16.7 ms; the rest is left for timers and onFrame.
bool Device::hasTime() const { return stopwatch() - m_frameStart < frameLength / 2; }

void Device::guard(const std::function<void()>& callback)
{
    try {
        callback();
    } catch (const std::exception& error) {
        if (!onError)
            throw;
        // A copy, because the handler may replace onError while it runs.
        const auto handler = onError;
        handler(error);
    }
}

Timer Device::after(double milliseconds, std::function<void()> callback)
{
    // A period of 0 marks a timer that fires once. Negative delays count as 0.
    return m_timers.add(runningTime() + std::max(0.0, milliseconds), 0, std::move(callback));
}

Timer Device::every(double milliseconds, std::function<void()> callback)
{
    // At least 1 ms, so that a period of 0 isn't taken for a timer that fires once.
    const double period = std::max(1.0, milliseconds);
    return m_timers.add(runningTime() + period, period, std::move(callback));
}

void Device::input(Input input)
{
    if (const Touch* touch = std::get_if<Touch>(&input);
        touch && (touch->phase == Touch::Phase::Moved || touch->phase == Touch::Phase::Hover))
        for (std::size_t index = m_input.size(); index-- > 0;)
            if (Touch* earlier = std::get_if<Touch>(&m_input[index]); earlier && earlier->finger == touch->finger) {
                // Only a move directly after one of the same kind by this finger replaces it.
                // After a press or release a new entry is added, so press, move, release, move
                // keep their order.
                if (earlier->phase != touch->phase)
                    break;
                *earlier = *touch;
                return;
            }
    m_input.push_back(std::move(input));
}

void Device::deliverInput()
{
    // The queue is emptied first, so input that a callback adds waits for the next frame.
    // m_takesText is read for each event: a callback that ends text input also drops the text
    // behind it.
    for (const Input& input : std::exchange(m_input, {})) {
        if (const Touch* touch = std::get_if<Touch>(&input))
            tell(onTouch, *touch);
        else if (const Wheel* wheel = std::get_if<Wheel>(&input))
            tell(onWheel, *wheel);
        else if (const KeyPress* key = std::get_if<KeyPress>(&input))
            tell(onKey, *key);
        else if (m_takesText)
            tell(onText, std::get<TypedText>(input));
    }
    tell(onInput);
}

void Device::deliverWork()
{
    m_files->poll();
    m_background->deliver(*this);
    m_workers->deliver();
    m_network->poll();
}

void Device::runFrame(double frame)
{
    // The clock is set before anything is delivered, so all callbacks of this frame see the same
    // time.
    m_frame = frame;
    m_frameStart = stopwatch();
    deliverInput();
    deliverWork();
    m_mixer->poll();
    m_timers.run(runningTime() + 0.001, *this); // What is due on this very frame may differ by rounding.
    tell(onFrame);
}
