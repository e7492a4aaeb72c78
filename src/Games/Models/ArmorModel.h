// A piece of armour. A hero wears one at each position.

#pragma once

#include "Games/Models/EquipmentModel.h"

class ArmorModel final : public EquipmentModel {
public:
    Text getTypeString() const override;

protected:
    Value row() const override;
    Text buffName() const override { return "防具buff" + Value(position).toText(); }
    bool isFightValue(const Text&) const override { return true; }
};

template <>
Class& classOf<ArmorModel>();
