#include "Games/Models/SkillModel.h"

#include "Games/Models/RoleModel.h"
#include "Games/Models/records.h"
#include "StaticDatas/SData_Skills.h"
#include "StaticDatas/tables.h"

REFLECT(SkillModel, Object, SID, Lv, Name, Type, isPassive, cd, costValue, costNum, soundFrame, soundName, soundHit,
    readonly(isNorAtk), getRealLv, getURL, getMaxLv, getEveryLvIntroduce, getIntroduceArr);

void SkillModel::construct(int id, const Value& level)
{
    SID = id;
    if (const auto* other = level.as<SkillModel>())
        Lv = other->Lv;
    else
        Lv = level.isObject() ? level["等级"].integer() : level.integer();
    const Value skill = row();
    take(Name, skill["Name"]);
    take(Type, skill["Type"]);
    isPassive = Type == "被动";
    take(cd, skill["cd"]);
    take(cd, skill["CD"]); // Rows from the server may spell it so.
    take(costValue, skill["costValue"]);
    take(costNum, skill["cost"]);
    take(soundFrame, skill["音效帧"]);
    take(soundName, skill["音效名"]);
    take(soundHit, skill["击中音效"]);
}

Value SkillModel::row() const { return SData_Skills::getInstance()->Dic[SID]; }

bool SkillModel::isNorAtk() const
{
    const Value ids = SData_Other::getInstance()->Dic["普攻技能"];
    return Name == "普攻" || (ids.as<List>() && ids.as<List>()->indexOf(SID) >= 0);
}

bool SkillModel::isBefore(int skill, int other)
{
    const auto* order = SData_Other::getInstance()->Dic["技能排序"].as<List>();
    if (!order)
        return compareTexts(Value(skill).toText(), Value(other).toText()) < 0;
    const int place = order->indexOf(skill), otherPlace = order->indexOf(other);
    return place >= 0 && otherPlace >= 0 ? place < otherPlace : skill < other;
}

Value SkillModel::firstCost() const
{
    return costValue.isAbsent() ? Value(nullptr) : costNum.as<List>() ? costNum[0] : costNum;
}

int SkillModel::getRealLv(const Ref<RoleModel>& role) const
{
    const Value more = role ? role->getValues("技能等级增加")[SID] : Value();
    return more.isAbsent() ? Lv : toInt32(Lv + more.number());
}

Text SkillModel::getURL() const { return "img_SIco_" + Value(SID).toText(); }

int SkillModel::getMaxLv() const { return SData_Skills::getMaxLv(row()); }

Ref<List> SkillModel::getEveryLvIntroduce() const
{
    const Value levels = row()["升级"];
    if (levels.isAbsent())
        return nullptr;
    const Ref<List> texts = list();
    for (int level = 2; level <= getMaxLv(); ++level)
        texts->put(level, levels[level]["介绍"]);
    return texts;
}

Ref<List> SkillModel::getIntroduceArr(const Ref<RoleModel>& role) const
{
    const Value cap = role ? SData_SkillStudy::getInstance()->Dic[role->baseID]["技能等级上限"] : Value();
    const int highest = std::min(getMaxLv(), cap.isAbsent() ? 9999 : cap.integer());
    const Value skill = row();
    const Ref<List> texts = list();
    texts->put(1, skill["介绍"]);
    for (int level = 2; level <= highest; ++level)
        texts->put(level, skill["升级"][level]["介绍"]);
    return texts;
}
