// The hospital, where the player locks a hero's good traits and has the bad ones cured.

#pragma once

#include "Games/Hospital/hospital_roleWin.h"
#include "Games/Models/views/heroes/RoleListModel.h"
#include "ui/GameWindow.h"

class ViewClass_Hospital final : public GameWindow {
public:
    void construct(const Function& fun);

private:
    void onOpen() override;
    void onHero();
    void onTrait(const Ref<hospital_traitOne>& slot);
    void onConfirmed(const Ref<hospital_traitOne>& slot);
    void onDone();
    void showTickets();

    Ref<RoleListModel> m_heroes;
    Ref<hospital_roleWin> m_traits;
};

template <>
Class& classOf<ViewClass_Hospital>();
