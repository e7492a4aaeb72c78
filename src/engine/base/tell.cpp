#include "engine/base/tell.h"

#include "display/event.h"
#include "shell/warn.h"

static void guard(const auto& call)
{
    try {
        call();
    } catch (const std::runtime_error& error) {
        warn({ error.what() });
    }
}

void tell(const Function& listener, Arguments arguments)
{
    if (listener)
        guard([&] { listener.call(arguments); });
}

void announce(EventDispatcher& sender, const Text& event, const Value& data)
{
    guard([&] { sender.dispatchEventWith(event, false, data); });
}
