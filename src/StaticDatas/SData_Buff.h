// Every buff by id, and the words in which the rows tell what a buff does. Live buffs keep those words as keys, which
// compare like numbers.

#pragma once

#include "StaticDatas/SData_Buff_words.h"
#include "StaticDatas/Table.h"

struct SData_Buff final : Table<SData_Buff>, SData_Buff_Words {
    static constexpr int WidthIcon = 30;

    // The live buff on the fighter `role`, given by `from`; without a fighter only an object with the buff's values.
    // `info` tells what it comes from, such as a hit. Null for an unknown id.
    static Ref<Object> getBuffByID(const Value& id, const Value& role, const Value& from, const Value& info = nullptr);
    static double get解除衰减(); // The factor by which the chance to dispel a buff shrinks with each one that is gone.

    Value Dic = data();
};
