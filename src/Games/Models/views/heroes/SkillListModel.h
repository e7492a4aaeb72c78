// The skills of a hero on a part of a screen: in cells that the layout has ("skill1", "skill2", ...), or in a list.
//
//     m_skills = own(make<SkillListModel>(place, false, bind<&InfoWindow_Role::onSkill>(this)));
//     m_skills->onShowRole(hero);
//
// `FunSelect` hears of each change of the selection.

#pragma once

#include "Games/Models/RoleModel.h"
#include "Games/Models/views/heroes/SkillIconModel.h"

class SkillListModel final : public GamePanel {
public:
    // `canLearn`: shows those that he has not learnt, too.
    void construct(const Ref<SwfSprite>& place, bool canLearn, const Function& fun);
    void dispose() override;

    void onShowRole(const Ref<RoleModel>& hero); // Null for none. Nothing is selected then.
    void onClickOneF(int index);

    const std::vector<Ref<SkillIconModel>>& cells() const { return m_cells; } // All cells, also the empty ones.
    static std::vector<int> sorted(std::vector<int> skills); // The skills in the order in which the game shows them.

    Function FunSelect;
    bool canLearn = false;
    int nowSkill = -1; // The selected cell.
    Ref<SkillModel> nowSkillModel;
    Ref<DisplayObject> mcOn;
    Text urlE;

private:
    std::vector<Ref<SkillModel>> skillsOf(const RoleModel& hero) const;
    Text library() const { return view->swfName ? view->swfName : Text("SWF_Default"); }

    Ref<RoleModel> m_hero; // The one who is shown.
    bool m_isFixed = false;
    std::vector<Ref<SkillIconModel>> m_cells;
    std::vector<Ref<DisplayObject>> m_marks; // The marks on the skills that he takes into fights.
};

template <>
Class& classOf<SkillListModel>();
