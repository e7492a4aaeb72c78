// What the details of equipment and gems tell.

#pragma once

#include "object/class.h"

#include <vector>

class EquipmentModel;
class RoleModel;

Text jobsLineOf(const EquipmentModel&); // "适用职业：等级6，狂战士，浪人"
Text gemTextOf(const Value& values); // A line for each value.
std::vector<Text> extraLinesOf(const EquipmentModel&); // "+200生命"

struct SetLine {
    Text text;
    bool isActive; // The wearer has that piece, or pieces enough for that effect.
};
std::vector<SetLine> setLinesOf(const EquipmentModel&); // None for a piece without a set.

struct ValueChange {
    Text name;
    int before;
    int change;
};
// What the piece would change of the values that the hero's page shows. He does not put it on for that.
std::vector<ValueChange> changesBy(const Ref<RoleModel>& hero, const Ref<EquipmentModel>& piece);
