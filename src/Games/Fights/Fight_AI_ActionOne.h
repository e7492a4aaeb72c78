// One rule of an enemy: with some chance he uses a skill, if somebody is there on whom it is well spent.

#pragma once

#include "Games/Fights/Actions/Fight_Action_SkillDefault.h"

class Fight_AI;

class Fight_AI_ActionOne final : public Object {
public:
    // "有buff诅咒,前排"; a skill's id or "随机"; per cent; "随机" or whoever has the least life left
    void construct(const Text& tar, const Value& act, int per, const Text& second);

    Value onCheckF(Fight_AI* ai); // {"技能", "范围", "点击"}, or null

    Text TarType;
    Value ActType;
    int SID = 0; // The skill that he chose last.
    int Per = 100;
    Text Second;

private:
    struct Area { // An area that the skill can strike, with the one who stands for it in the conditions.
        std::vector<Ref<Fight_Role>> targets;
        Ref<Fight_Role> candidate;
        bool isChosen = true;
    };
    using Test = std::function<bool(const Area&)>;

    Made<Fight_Action_SkillDefault> chooseSkill(Fight_Role&);
    std::vector<Area> areasOf(const Made<Fight_Action_SkillDefault>&, Fight_Role&) const;
    Test read(const Text& word, const Made<Fight_Action_SkillDefault>&, Fight_Role&, const std::vector<Area>&) const;
    const Area* pick(const std::vector<Area>&) const;
};

template <>
Class& classOf<Fight_AI_ActionOne>();
