// Every skill by id, and the words of its rows.

#pragma once

#include "StaticDatas/SData_Skills_words.h"
#include "StaticDatas/Table.h"

struct SData_Skills final : Table<SData_Skills>, SData_Skills_Words {
    void construct();

    // The skill of a fighter, or one without a fighter to read its values. Null for an unknown id.
    static Ref<Object> creatSkillF(const Value& role, const Value& sid, int lv);
    // What a level changes of the row. Levels beyond the last one are like it; the first changes nothing.
    static Value getLevelChanges(const Value& row, int lv);
    static int getMaxLv(const Value& row);

    Value Dic = stored();
};
