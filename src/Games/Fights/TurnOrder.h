// The order of turns in a round: the fastest first, as fast as everybody is when it begins.

#pragma once

#include "object/object.h"

#include <vector>

class Fight_Role;

class TurnOrder {
public:
    void begin(const std::vector<Ref<Fight_Role>>& fighters);
    Fight_Role* advance(); // The next one; null when the round is over.

    bool isNew() const { return !m_hasBegun; } // Nobody has acted yet.
    const std::vector<Ref<Fight_Role>>& waiting() const { return Arr_waiteRole; } // The first is acting.

private:
    std::vector<Ref<Fight_Role>> Arr_waiteRole;
    bool m_hasBegun = false;
};
