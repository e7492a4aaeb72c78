// Calls the engine's listeners. An error there is theirs: it becomes a warning, and whoever told them goes on.

#pragma once

#include "object/function.h"

class EventDispatcher;

void tell(const Function& listener, Arguments); // The listener may be unset.
void announce(EventDispatcher& sender, const Text& event, const Value& data = undefined);
