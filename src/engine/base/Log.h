// The engine's log. It is switched off: what the engine says about its work interests nobody.

#pragma once

#include "object/class.h"

class Log final : public Object {
public:
    static constexpr int MAX_NUM = 500;
    static constexpr int ERROR = -1;
    static constexpr int TIP = 1;

    static void debug(const Text&, int = 0) { }
    static Text getDebugString(); // All lines that were kept.
    static void addAppendLogFun(const Function&);
    static void removeAppendLogFun(const Function&);

    static Ref<List> debugCatch; // Records with a text `str`.
};

template <>
Class& classOf<Log>();
