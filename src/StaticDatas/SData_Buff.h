// Every buff by id, and the words in which the rows tell what a buff does. Live buffs keep those words as keys, which
// compare like numbers.

#pragma once

#include "StaticDatas/SData_Buff_words.h"
#include "StaticDatas/Table.h"

struct SData_Buff final : Table<SData_Buff>, SData_Buff_Words {
    static constexpr int WidthIcon = 30;

    static double get解除衰减(); // By which the chance to dispel a buff shrinks with each one that is gone.

    Value Dic = data();
};
