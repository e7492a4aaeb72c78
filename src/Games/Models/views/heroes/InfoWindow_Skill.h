// All about a skill: what it costs, and what it does at each level. It closes with the next tap anywhere.

#pragma once

#include "Games/Models/SkillModel.h"
#include "ui/GameWindow.h"

class InfoWindow_Skill final : public GameWindow {
public:
    static constexpr double secondsToHold = 0.5; // How long a skill is held until it is explained.

    void construct(const Ref<SkillModel>& skill, const Function& fun = nullptr);

    static Ref<InfoWindow_Skill> shown(); // Null without one. The tap that closes it does nothing else.

private:
    void onOpen() override;
    void close();
    Text cost() const;
    void showLevels();

    Ref<SkillModel> m_skill;
};

template <>
Class& classOf<InfoWindow_Skill>();
