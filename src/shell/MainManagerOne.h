// What one owner has registered with the frame loop. Its destroyF drops everything.

#pragma once

#include "shell/MainManager.h"

class MainManagerOne final : public Object {
public:
    void construct(); // Throws when there is no frame loop.
    void destroyF();

    void addEnterFrameFun(const Function& fun);
    void addEnterSecondFun(const Function& fun);
    void removeEnterFrameFun(const Function& fun); // Removes its once-a-second registration if it has no other.
    void removeEnterSecondFun(const Function& fun);
    // Never called at once. The same function may wait several times.
    void add_delayFunction(const Function& fun, double delay, const Value& val = {});
    void remove_delayFunction(const Function& f); // Removes only the first that waits.

    Ref<MainManager> MM;

private:
    struct Second {
        Function function;
        unsigned count = 0;
    };

    void onFrame();
    void onDelays();
    void whenIdle(std::function<void()> request); // Runs the request at once, but during a pass after it.
    void hook();

    std::vector<Function> m_functions;
    std::vector<Second> m_seconds; // One without a function was removed.
    std::vector<DelayedCall> m_delays;
    std::vector<std::function<void()>> m_waiting;
    bool m_isHooked = false;
    bool m_isInPass = false;
};

template <>
Class& classOf<MainManagerOne>();
