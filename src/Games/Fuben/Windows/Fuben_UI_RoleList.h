// The party on the dungeon's screen: heads, life, and what goes on hurting it. A tap on a hero opens the bag, on a
// fallen one the question whether to revive him.

#pragma once

#include "Games/Fuben/Windows/Fuben_UI_RoleList_One.h"

class Fuben_UI_FuhuoWin;

class Fuben_UI_RoleList final : public GamePanel {
public:
    Fuben_UI_RoleList();
    ~Fuben_UI_RoleList() override;
    void construct(const Ref<SwfSprite>& place, const Function& onTap); // `onTap` gets the hero's place in the row.
    void dispose() override;

    void onRefreshF();
    bool checkExp() const; // Shows what a fight taught. At its end the hub hears "EXP经验动画结束".
    bool checkLevelUp() const;
    void onBuffHurtOne(const Ref<RoleModel>& hero, const Value& damage) const;
    bool isReviving() const { return static_cast<bool>(m_revival); }

    Function FunTap;
    Ref<SwfSprite> sprDanger; // The warning over the screen while the player's own hero is nearly dead.

private:
    void showDanger(const RoleModel& hero);
    void onHero(const Ref<RoleModel>& hero);
    void onRevived(bool isRevived);

    std::vector<Ref<Fuben_UI_RoleList_One>> m_slots;
    double m_pitch = 0;
    Ref<Fuben_UI_FuhuoWin> m_revival;
};

template <>
Class& classOf<Fuben_UI_RoleList>();
