// A hero in the dungeon's row of heads.

#pragma once

#include "Games/Models/views/heroes/HeadIconModel.h"
#include "ui/GamePanel.h"

class Fuben_UI_RoleList_One final : public GamePanel {
public:
    void construct(const Ref<SwfSprite>& slot, const Function& onTap); // The callback gets the hero.
    void dispose() override;

    void showRole(const Ref<RoleModel>& hero); // Null: the slot stays empty.
    bool checkExp(const Function& onEnd); // True when he has learnt something, which it then shows.
    bool checkLevelUp();

    Ref<RoleModel> nowRole;
    Function FunTap;

private:
    void showLife();
    void showWounds();
    Ref<SwfSprite> clip(const char* name) const;

    double m_fullWidth = 0; // The full bar's width.
    Ref<DisplayObject> m_bar;
    Ref<HeadIconModel> m_head;
    Ref<DisplayObject> m_deadMark;
    std::vector<Ref<DisplayObject>> m_wounds;
};

template <>
Class& classOf<Fuben_UI_RoleList_One>();
