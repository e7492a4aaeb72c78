// The step of the tutorial that is due in the dungeon.

#pragma once

#include "object/class.h"

class ViewClass_Fuben;

class Fuben_Guide final : public Object {
public:
    void construct(ViewClass_Fuben* screen) { m_screen = screen; }
    void destroyF() { retire(); }

    void check(const Text& kind) const; // `kind`: what has just happened, such as "陷阱解除".
    static bool isShowing();

private:
    void start(const Text& module, const Value& entry) const;
    bool isAtTrap(const Value& step) const;

    ViewClass_Fuben* m_screen = nullptr; // Owns this.
};

template <>
Class& classOf<Fuben_Guide>();
