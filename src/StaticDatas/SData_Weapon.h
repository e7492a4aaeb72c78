// Weapons by base id.

#pragma once

#include "StaticDatas/Table.h"

struct SData_Weapon final : Table<SData_Weapon> {
    static Ref<Object> creatBaseWeaponModel(int bid, int rank); // A quality in the row wins over `rank`.

    Value Dic = data();
};
