#include "StaticDatas/SData_Skills.h"

#include "shell/Config.h"
#include "shell/warn.h"

REFLECT(SData_Skills, Object, getInstance, entry, Dic, creatSkillF, getLevelChanges, getMaxLv, SData_Skills_WORDS);

void SData_Skills::construct()
{
    if (Dic.isAbsent())
        Dic = builtIn();
    else
        Config::Log({ "使用网络Skill" });
}

Ref<Object> SData_Skills::creatSkillF(const Value& role, const Value& sid, int lv)
{
    const Value row = getInstance()->Dic[sid];
    if (row.isAbsent()) {
        warn({ "创造技能：" + sid.toText() + "失败，没有数据" });
        return nullptr;
    }
    const Ref<Object> skill = tables::create(row["class"], "Fight_Action_SkillDefault", { role });
    if (!skill) {
        warn({ "创造技能：" + sid.toText() + "失败" });
        return nullptr;
    }
    Value(skill).set("Lv", lv); // The row is read at this level.
    Value(skill).call("setDefaultValueByDic", { row });
    return skill;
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
