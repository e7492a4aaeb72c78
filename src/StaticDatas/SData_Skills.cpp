#include "StaticDatas/SData_Skills.h"

#include "shell/Config.h"

REFLECT(SData_Skills, Object, getInstance, entry, Dic, getLevelChanges, getMaxLv, SData_Skills_WORDS);

void SData_Skills::construct()
{
    if (Dic.isAbsent())
        Dic = builtIn();
    else
        Config::Log({ "使用网络Skill" });
}

Value SData_Skills::getLevelChanges(const Value& row, int lv)
{
    const Value levels = row["升级"];
    const auto* list = levels.as<List>();
    return list && lv > 1 ? list->at(std::min(lv, list->length() - 1)) : Value();
}

int SData_Skills::getMaxLv(const Value& row)
{
    int lv = 1;
    while (!row["升级"][lv + 1].isAbsent())
        ++lv;
    return lv;
}
