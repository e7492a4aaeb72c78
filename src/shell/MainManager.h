// The one frame loop of the client. Owners register through a MainManagerOne, which drops all at once.

#pragma once

#include "shell/MyEventManager.h"

class MyTweenerManager;
class Stage;

// A function that waits for its frame.
struct DelayedCall {
    Function function; // Null once the call was removed.
    std::uint32_t framesLeft = 0;
    Value value;

    void run() const;
};

class MainManager final : public Object {
public:
    static Ref<MainManager> _instence; // Null before the start and during a restart.
    static Ref<MainManager> getInstence();
    ~MainManager() override;

    void init(const Ref<Stage>& stage = nullptr);
    void destroyF();
    void clearF(); // Stops all work after an uncaught error; the hub stays.

    void addEnterFrameFun(const Function& fun);
    void removeEnterFrameFun(const Function& fun); // Removes it at once, but during a pass after it.
    // The call comes in the pass after `delay` passes, with the value when there is one; without a delay, at once.
    // A second delay of a function replaces the first.
    void add_delayFunction(const Function& fun, double delay, const Value& val = {});
    void remove_delayFunction(const Function& f = nullptr); // `f`: null removes all of them.
    void addStageUpFun(const Function& f); // Called when a finger or the mouse lets go, wherever.
    void removeStageUpFun(const Function& f);

    Ref<MyEventManager> MEM;
    Ref<MyTweenerManager> MTM;
    int Time = 0; // The number of passes so far.
    bool pause = false;

private:
    void onEnterFrame();
    void onStageUp();
    void stopWork();

    Ref<Stage> m_stage;
    std::vector<Function> m_functions;
    std::vector<Function> m_removals; // The functions to remove after the pass.
    std::vector<DelayedCall> m_delays;
    std::vector<Function> m_stageUps;
    bool m_isInPass = false;
};

template <>
Class& classOf<MainManager>();
