// Chooses for an enemy, by the rules that his figure lists: the first that fits his situation.

#pragma once

#include "Games/Fights/Fight_AI_ActionOne.h"

class Fight_AI final : public Object {
public:
    void construct(Fight_Role* role, const Value& rules = nullptr); // Ids of SData_AI; without any he takes what comes.
    void destroyF();

    void onStartF(); // Begins the enemy's turn: dispatches "Fight_选择技能" in a moment.
    void onSkip();
    Value choose(); // The choice; null when no rule fits. Flight is no choice here.

    Fight_Role* Role = nullptr;

private:
    void decide();

    std::vector<Ref<Fight_AI_ActionOne>> Arr_AIList;
};

template <>
Class& classOf<Fight_AI>();
