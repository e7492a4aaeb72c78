// What a piece of equipment would change of a hero's values, beside its details.

#pragma once

#include "ui/GamePanel.h"

class EquipmentModel;
class RoleModel;

class window_valueChange final : public GamePanel {
public:
    void construct(const Ref<RoleModel>& hero, const Ref<EquipmentModel>& piece); // Hidden if it changes nothing.
};

template <>
Class& classOf<window_valueChange>();
