// Buttons of a window that change a count for as long as they are held: those with "加" in their names count up, the
// others down, but for those that answer the window.
//
//     own(make<HeldButtons>(controls, HeldButtons::PerSecond, bind<&ItemShop_NumSelect::change>(this)));

#pragma once

#include "shell/MainManagerOne.h"
#include "ui/MyView/MyViewAllCompsController.h"

class HeldButtons final : public Object {
public:
    enum Pace {
        Steady, // One step at the press, then four a second.
        Growing, // The same, but each step counts one more than the last.
        PerSecond, // Ten steps a second, which count one more each second. A short press is one step, at its end.
    };
    void construct(const Ref<MyViewAllCompsController>& controls, Pace, const Function& fun); // `fun` gets the change.
    void destroyF();

private:
    void onDown(const Text& name);
    void onUp(const Text& name);
    void onFrame();
    void step();

    Pace m_pace = Steady;
    Function m_fun;
    Ref<MainManagerOne> m_frames;
    Text m_held;
    int m_sinceStep = 0; // The frames since the last step.
    int m_sinceGrowth = 0;
    int m_size = 1; // How much a step counts.
    bool m_hasStepped = false;
};

template <>
Class& classOf<HeldButtons>();
