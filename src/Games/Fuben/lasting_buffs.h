// The buffs that go on hurting the party after a fight, while it walks.

#pragma once

#include "object/value.h"

#include <functional>

class RoleModel;

// One tick for each hero of the party. `onHurt` gets the hero and the damage. False when nobody suffers.
bool tickLastingBuffs(const Value& party, const std::function<void(const Ref<RoleModel>&, const Value&)>& onHurt);
