// How gems are made, and the kinds of gems.

#pragma once

#include "StaticDatas/Table.h"

struct SData_CreatGem final : Table<SData_CreatGem> {
    Text getTypeByBaseID(int bid) const; // Null for a gem of no kind.

    Value Dic = data();
};
