// The skills of all heroes: which ones they take into fights, and how well they know them.

#pragma once

#include "Games/Models/views/heroes/RoleListModel.h"
#include "Games/Models/views/heroes/SkillListModel.h"
#include "ui/GameWindow.h"

class SkillInfo;

class ViewClass_SkillView final : public GameWindow {
public:
    ViewClass_SkillView();
    ~ViewClass_SkillView() override;
    void construct(const Function& fun);

private:
    void onOpen() override;
    void onHero();
    void onSkill();
    void onWish(const Text& button);
    void study();
    void onStudied(bool isDone);
    void refresh(); // The hero and the skill stay selected.

    Ref<RoleListModel> m_heroes;
    Ref<SkillListModel> m_skills;
    Ref<SkillInfo> m_info;
};

template <>
Class& classOf<ViewClass_SkillView>();
