// What it costs to identify a piece of equipment: prices by quality, up to each level.

#pragma once

#include "StaticDatas/Table.h"

struct SData_Identify final : Table<SData_Identify> {
    static int getPrice(const Value& tar); // The price for a weapon or a piece of armour.

    Value Dic = data();
};
