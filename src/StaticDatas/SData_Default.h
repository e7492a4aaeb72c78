// Client-wide settings, and how values are shown.

#pragma once

#include "StaticDatas/Table.h"

struct SData_Default final : Table<SData_Default> {
    static Text get奖励文字(const Ref<List>& arr); // "金币 x500，钻石 x5"
    static bool isNeet百分比(const Value& vname); // The value is shown with a "%".
    static Text getShowValueName(const Text& key); // "生命" for "hp"

    Value Dic = data();
};
