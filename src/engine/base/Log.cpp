/*
 * Joins the `str` of the kept records into one text, each ended by a line break, and holds the
 * listeners' list.
 */
#include "engine/base/Log.h"

#include "object/statics.h"

REFLECT(Log, Object, MAX_NUM, ERROR, TIP, debug, getDebugString, addAppendLogFun, removeAppendLogFun, debugCatch);

Ref<List> Log::debugCatch = list();

static std::vector<Function> listeners;
static const Statics statics(Lifetime::Run, [] {
    Log::debugCatch = list();
    listeners.clear();
});

Text Log::getDebugString()
{
    std::string all;
    for (const Value& line : debugCatch->items)
        all += line["str"].toText().string() + "\n";
    return all;
}

void Log::addAppendLogFun(const Function& listener)
{
    // A listener that is added twice is held once, so one removal is enough.
    if (std::ranges::find(listeners, listener) == listeners.end())
        listeners.push_back(listener);
}

void Log::removeAppendLogFun(const Function& listener) { std::erase(listeners, listener); }
