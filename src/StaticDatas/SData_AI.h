// The rules by which enemies choose, by id, and the words in which the rules are written.

#pragma once

#include "StaticDatas/SData_AI_words.h"
#include "StaticDatas/Table.h"

struct SData_AI final : Table<SData_AI>, SData_AI_Words {
    Value Dic = data();
};
