// Armour by base id.

#pragma once

#include "StaticDatas/Table.h"

struct SData_Armor final : Table<SData_Armor> {
    Value Dic = data();
};
