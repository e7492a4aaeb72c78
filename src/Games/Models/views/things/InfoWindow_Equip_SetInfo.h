// The set that a piece of equipment belongs to: its pieces and what they give together. Green is what the wearer has.

#pragma once

#include "display/container.h"

class EquipmentModel;

class InfoWindow_Equip_SetInfo final : public Sprite {
public:
    void construct(const Ref<EquipmentModel>& piece);
    void destroyF() { dispose(); }

    double H = 0; // Its height
};

template <>
Class& classOf<InfoWindow_Equip_SetInfo>();
