// Advances what moves, once a frame, by the seconds since the last one. Whoever has retired moves no more.

#pragma once

#include "display/event.h"

// Implemented by objects that the clock can advance.
class Animated {
public:
    virtual ~Animated() = default;
    virtual void advanceTime(double seconds) = 0;
    virtual bool isComplete() const { return false; } // Leaves the clock by itself.
};

class AnimationClock final : public Object {
public:
    void add(const Ref<Object>& animated); // Twice is once. Throws for an object that can't be advanced.
    void remove(const Ref<Object>& animated);
    bool contains(const Ref<Object>& animated) const;
    int delayCall(const Function& function, double seconds, Arguments); // Gives a number for removeByID.
    int repeatCall(const Function& function, double seconds, int times, Arguments); // 0 times: endlessly.
    void removeByID(int id);
    void removeTweens(const Ref<Object>& target);
    void purge();

    // What is added during a pass begins with the next; what is removed is skipped.
    void advanceTime(double seconds);
    double elapsedTime() const { return m_elapsed; }

private:
    struct Entry {
        Ref<Object> object;
        Animated* animated;
        int id;
    };
    int start(Ref<Object>);

    std::vector<Entry> m_entries;
    double m_elapsed = 0;
    int m_lastID = 0;
};

template <>
Class& classOf<AnimationClock>();
