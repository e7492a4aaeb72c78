// The formation: who goes into the dungeons, and who stands in front.

#pragma once

#include "Games/Formation/Formation_LayerRoles.h"
#include "Games/Models/views/heroes/RoleListModel.h"
#include "ui/GameWindow.h"

class ViewClass_formation final : public GameWindow {
public:
    void construct(const Function& fun);
    void onSelectListOne(); // The list's selection has changed.

private:
    void onOpen() override;
    void onButton(const Text& name) override;
    void showBuffs();

    void onSeat(const Value& wish);
    void onDropped(int index, const Point& place);
    void assign(const Ref<RoleModel>& hero);
    void remove(int seat);
    void send(const Ref<Map>& seats);
    void onSent();

    Ref<Formation_LayerRoles> m_seats;
    Ref<RoleListModel> m_heroes;
};

template <>
Class& classOf<ViewClass_formation>();
