// A skill in a cell: grey while the hero has not learnt it.

#pragma once

#include "Games/Models/SkillModel.h"
#include "ui/GamePanel.h"

class SkillIconModel final : public GamePanel {
public:
    void construct(const Ref<SwfSprite>& cell, const Ref<SkillModel>& skill = nullptr);
    void setSkill(const Ref<SkillModel>& skill); // Null hides the cell.
    void onSelectF(const Ref<DisplayObject>& marker); // The marker lies on the cell from now on.

    Ref<SkillModel> skill;
    Ref<SwfImage> icon;

private:
    void showPicture();

    Ref<SwfImage> m_frame;
};

template <>
Class& classOf<SkillIconModel>();
