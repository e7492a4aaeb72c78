// Every skill by id, and the words of its rows.

#pragma once

#include "StaticDatas/SData_Skills_words.h"
#include "StaticDatas/Table.h"

struct SData_Skills final : Table<SData_Skills>, SData_Skills_Words {
    void construct();

    // What a level changes of the row. Levels beyond the last one are like it; the first changes nothing.
    static Value getLevelChanges(const Value& row, int lv);
    static int getMaxLv(const Value& row);

    Value Dic = stored();
};
