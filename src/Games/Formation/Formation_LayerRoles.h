// The seats of the formation: heroes stand on them, and can be dragged from one to another.

#pragma once

#include "Games/Models/RoleModel.h"
#include "ui/GamePanel.h"

class Formation_RoleOne;
class MySourceManagerOne;

class Formation_LayerRoles final : public GamePanel {
public:
    Formation_LayerRoles();
    ~Formation_LayerRoles() override;
    // `fun` gets null when a seat was selected, {"操作": "交换", "tar", "po2", "tar2"} for a hero who was dropped on
    // another seat, and {"操作": "移除", "tar", "seat"} for one who was dragged away.
    void construct(const Ref<SwfSprite>& layer, const Function& fun);
    void dispose() override;

    void on刷新F(); // Shows the heroes where the player's state has them.
    Text checkBtnIn(double x, double y) const; // The seat's button at this place of the layer, or null.
    Text seatAt(const Point& place) const; // The same for a place of the stage.
    void onClickSeatF(const Text& button);
    void onSelectSeatF(int seat);
    int getSeatByNetID(int id) const; // -1 when he stands on none.

    int nowSelect = -1; // The selected seat.
    int nowID = -1; // The hero on the selected seat.

private:
    void onButton(const Text& name) override { onClickSeatF(name); }
    void refresh();
    bool showHero(int seat, const Ref<RoleModel>& hero);
    void onDrag(const Ref<Formation_RoleOne>& seat, const Value& place);

    std::map<int, Ref<Formation_RoleOne>> m_seats;
    Ref<DisplayObject> m_mark; // The mark on the selected seat.
    Ref<DisplayObject> m_loading; // The sign on the seat whose hero's figure is on its way.
    Ref<MySourceManagerOne> m_figures;
    std::set<int> m_asked; // The kinds of heroes that were loaded, or can't be.
};

template <>
Class& classOf<Formation_LayerRoles>();
