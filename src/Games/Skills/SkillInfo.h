// What the selected skill does at each level, and what can be done with it.

#pragma once

#include "Games/Models/RoleModel.h"
#include "Games/Models/SkillModel.h"
#include "ui/GamePanel.h"

class SkillLevelText;

class SkillInfo final : public GamePanel {
public:
    SkillInfo();
    ~SkillInfo() override;
    void construct(const Ref<SwfSprite>& panel, const Function& fun); // `fun` gets the names of the buttons.
    void show(const Ref<RoleModel>& hero, const Ref<SkillModel>& skill); // The panel is hidden without a skill.

private:
    void onButton(const Text& name) override { Fun(name); }
    void showLevels(const Ref<RoleModel>& hero, const SkillModel& skill);
    void showButtons(const Ref<RoleModel>& hero, const SkillModel& skill) const;

    Point m_place; // The place of the first level's line.
    Text m_line; // The symbol of a level's line.
    std::vector<Ref<SkillLevelText>> m_levels;
};

template <>
Class& classOf<SkillInfo>();
