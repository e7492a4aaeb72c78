// What one owner has registered with the frame loop. Its destroyF drops everything.

#pragma once

#include "shell/MainManager.h"

class MainManagerOne final : public Object {
public:
    void construct(); // Throws when there is no frame loop.
    void destroyF();

    void addEnterFrameFun(const Function& fun);
    void addEnterSecondFun(const Function& fun);
    void removeEnterFrameFun(const Function& fun); // Or its once-a-second registration.
    void removeEnterSecondFun(const Function& fun);
    void add_delayFunction(const Function& fun, double delay, const Value& val = {}); // May wait several times.
    void remove_delayFunction(const Function& f);                                     // The first that waits.

    Ref<MainManager> MM;

private:
    struct Second {
        Function function;
        unsigned count = 0;
    };
    struct Delay {
        Function function;
        std::uint32_t left = 0;
        Value value;
    };

    void runFrame();
    void runDelays();
    void hook();

    // An entry without a function was removed.
    std::vector<Function> m_functions;
    std::vector<Second> m_seconds;
    std::vector<Delay> m_delays;
    std::vector<std::function<void()>> m_waiting; // Asked for during a pass.
    bool m_isHooked = false;
    bool m_isInPass = false;
};

template <>
Class& classOf<MainManagerOne>();
