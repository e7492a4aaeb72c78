// Moves numeric properties of an object, by their names and through its own accessors.

#pragma once

#include "display/animation_clock.h"

// How far a movement has come, by the share of its time: "linear", "easeOut", "easeInOutBack", ...
using Transition = double (*)(double);
Transition transitionNamed(const Text& name); // Linear for an unknown name.

class Tween final : public Object, public Animated {
public:
    void construct(const Value& target, double seconds, const Text& transition = "linear");

    void animate(const Text& property, double end);
    void moveTo(double x, double y);
    void scaleTo(double scale);
    void fadeTo(double alpha);
    void advanceTime(double seconds) override;
    bool isComplete() const override { return m_time >= seconds && m_round >= repeatCount && repeatCount != 0; }

    Value target;
    double seconds = 0;
    double delay = 0;
    int repeatCount = 1; // 0: endlessly
    bool reverse = false; // Every second round goes back.
    Function onStart;
    Function onUpdate;
    Function onComplete;
    Ref<List> onCompleteArgs;

private:
    struct Change {
        Slot slot;
        double start;
        double end;
    };
    Transition m_transition = nullptr;
    std::vector<Change> m_changes;
    double m_time = 0;
    int m_round = 1;
    bool m_isStarted = false;
};

template <>
Class& classOf<Tween>();
