// Dungeons and their missions by id, and "副本解锁": the level from which each dungeon opens.

#pragma once

#include "StaticDatas/Table.h"

struct SData_Mission final : Table<SData_Mission> {
    static Text getNameByID(int id); // The mission's name; "" for an unknown one.

    Value Dic = data();
};
