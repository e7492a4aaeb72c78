// The details of a weapon or a piece of armour, and what it would change for a hero.

#pragma once

#include "Games/Models/views/InfoWindow.h"

class EquipmentModel;
class RoleModel;

class InfoWindow_Equip final : public InfoWindow {
public:
    // With `btnFun` the player can put the piece on the hero, take it off or have it identified, as it fits.
    void construct(const Ref<EquipmentModel>& equip, const Function& btnFun, const Ref<RoleModel>& role = nullptr);
    void dispose() override;

private:
    void onOpen() override;
    Text chooseButton(); // The one that fits; null for none.
    void compare();
    void addLines();
    void keepOnScreen(); // Moves and shrinks as far as a small screen needs.

    Ref<EquipmentModel> m_piece;
    Ref<RoleModel> m_hero;
    double HAdd = 0; // How much it has grown.
};

template <>
Class& classOf<InfoWindow_Equip>();
