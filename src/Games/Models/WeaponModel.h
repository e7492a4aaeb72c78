// A weapon.

#pragma once

#include "Games/Models/EquipmentModel.h"

class WeaponModel final : public EquipmentModel {
public:
    Text getTypeString() const override;

protected:
    Value row() const override;
    Text buffName() const override { return "武器buff"; }
    bool isFightValue(const Text& name) const override { return !name.startsWith("buff描述"); }
};

template <>
Class& classOf<WeaponModel>();
