// Weapons by base id.

#pragma once

#include "StaticDatas/Table.h"

struct SData_Weapon final : Table<SData_Weapon> {
    Value Dic = data();
};
