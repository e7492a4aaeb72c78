// The party that will go: the heroes of the first formation, with their heads and what health they have.

#pragma once

#include "Games/Models/RoleModel.h"
#include "ui/GamePanel.h"

class HeadIconModel;
class ProgressBar;

class SelectFubenTeamRole final : public GamePanel {
public:
    void construct(const Ref<SwfSprite>& sprite); // Hidden until it has a hero.
    void setInfo(const Ref<RoleModel>& hero);

private:
    Ref<HeadIconModel> m_head;
    Ref<ProgressBar> m_health;
};

class Town_SelectFuben_TeamInfo final : public GamePanel {
public:
    void construct(const Ref<SwfSprite>& sprite);
    void onRefreshF();

    std::vector<Ref<SelectFubenTeamRole>> DicOne; // One for each place that the layout has.
};

template <>
Class& classOf<SelectFubenTeamRole>();
template <>
Class& classOf<Town_SelectFuben_TeamInfo>();
