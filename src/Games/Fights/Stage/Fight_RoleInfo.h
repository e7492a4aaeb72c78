// The panel with which the player decides for a hero: a skill, then whom it shall strike, or to wait, to drink
// something, or to flee. Its choice goes out as "Fight_选择技能".

#pragma once

#include "Games/Fights/Stage/Fight_selectTarMc.h"
#include "ui/GamePanel.h"

class BTNControllerGpu;
class HeadIconModel;
class InfoWindow_Skill;
class ViewClass_FightMain;

class Fight_RoleInfo final : public GamePanel {
public:
    Fight_RoleInfo();
    ~Fight_RoleInfo() override;
    void construct(const Ref<SwfSprite>& place, ViewClass_FightMain* fight);
    void dispose() override;

    void setRole(Fight_Role* role); // Null: nobody's turn.
    void onStartSelectF(); // Adds the mark for the skill that the hero is about to choose.
    void onAtkF(); // The choice was made.
    bool isSelecting() const { return static_cast<bool>(LayerSelectmc); }

    ViewClass_FightMain* View = nullptr;
    Ref<Fight_Role> nowRole;
    int NowSkill = -1; // The chosen skill's slot.

private:
    void onButton(const Text& name) override;
    void showValues();
    void showSkills();

    Made<Fight_Action_SkillDefault> skillAt(int slot) const; // The skill that would act.
    void onSkill(int slot);
    void onHeld(int slot);
    void offerTargets(const Made<Fight_Action_SkillDefault>&);
    void onTarget(int slot);
    bool mayChoose(int slot);
    const Fight_selectTarMc* areaAt(int slot, const Fight_Action_SkillDefault&) const;
    void dropTargets();

    void openBag();
    void askToFlee();
    void onFlight(int result); // `result`: a Fight_UI_Escape::Result.

    Ref<HeadIconModel> m_head;
    std::vector<Ref<SwfSprite>> Arr_skillIcon;
    Ref<BTNControllerGpu> m_skillButtons, m_targetButtons;
    Ref<SwfSprite> m_chosen; // The mark on the skill.
    std::vector<Ref<Fight_selectTarMc>> Arr_mcSelect;
    Ref<Sprite> LayerSelectmc;
    Ref<InfoWindow_Skill> m_skillWindow;
    bool haveEscaped = false; // True: the hero has tried to flee in this turn.
    bool m_hasSkipped = false; // True: the player's last tap has ended a turn at once.
};

template <>
Class& classOf<Fight_RoleInfo>();
