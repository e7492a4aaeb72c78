// The one frame loop of the client. Owners register through a MainManagerOne, which drops all at once.

#pragma once

#include "shell/MyEventManager.h"

class MyTweenerManager;
class Stage;

class MainManager final : public Object {
public:
    static inline Ref<MainManager> _instence; // Null before the start and during a restart.
    static Ref<MainManager> getInstence();
    ~MainManager() override;

    void init(const Ref<Stage>& stage = nullptr);
    void destroyF();
    void clearF(); // After an uncaught error: all work stops, the hub stays.

    void addEnterFrameFun(const Function& fun);
    void removeEnterFrameFun(const Function& fun); // During a pass: after it.
    // Calls it after `delay` frames, with the value when there is one. A second delay of a function replaces the first.
    void add_delayFunction(const Function& fun, double delay, const Value& val = {});
    void remove_delayFunction(const Function& f = nullptr); // All of them without one.
    void addStageUpFun(const Function& f);                  // Called when a finger or the mouse lets go, wherever.
    void removeStageUpFun(const Function& f);

    Ref<MyEventManager> MEM;
    Ref<MyTweenerManager> MTM;
    int Time = 0; // Passes so far.
    bool pause = false;

private:
    struct Delay {
        Function function;
        std::uint32_t left = 0;
        Value value;
    };

    void enterFrame();
    void runDelays();
    void stageUp();

    Ref<Stage> m_stage;
    std::vector<Function> m_functions;
    std::vector<Function> m_removals; // Asked for during a pass.
    std::vector<Delay> m_delays;      // One without a function was removed during a pass.
    std::vector<Function> m_stageUps;
    bool m_isInPass = false;
};

template <>
Class& classOf<MainManager>();
