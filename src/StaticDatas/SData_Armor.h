// Armour by base id.

#pragma once

#include "StaticDatas/Table.h"

struct SData_Armor final : Table<SData_Armor> {
    static Ref<Object> creatBaseArmor(int bid, int rank); // `rank` wins over a quality in the row.

    Value Dic = data();
};
