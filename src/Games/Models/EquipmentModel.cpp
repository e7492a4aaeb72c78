#include "Games/Models/EquipmentModel.h"

#include "Games/Models/RoleModel.h"
#include "Games/Models/records.h"
#include "StaticDatas/SData_Default.h"

REFLECT(EquipmentModel, Object, setInfo, NetID, baseID, RoleID, UID, Name, rank, position, lv, jobs, dicBaseValue,
    dicValues, strIntro, priceSold, setID, buffs, urlIcon, isChecked, Num, getURL, getTypeString, getBaseValueString,
    isFitJob, getFightValue);

void EquipmentModel::setInfo(const Value& info)
{
    const Value name = info["名称"];
    take(Name, name.isAbsent() ? info["Name"] : name);
    take(NetID, info["id"]);
    if (const Value id = info["baseid"]; !id.isAbsent()) {
        baseID = id.integer();
        take(lv, row()["等级"]);
    }
    take(UID, info["uid"]);
    take(rank, info["品质"]);
    take(position, info["部位"]);
    take(lv, info["等级"]);
    take(jobs, info["职业"]);
    dicBaseValue = info["基础属性"];
    dicValues = info["附加属性"];
    take(strIntro, info["介绍"]);
    take(priceSold, info["售价"]);
    take(RoleID, info["rid"]);
    setID = info["套装"].integer();
    buffs = info["buff"];
    urlIcon = info["图标"].text();
    isChecked = info["辨识"] == true;
}

Text EquipmentModel::getURL() const { return urlIcon ? urlIcon : row()["图标"].text(); }

Text EquipmentModel::getBaseValueString() const
{
    Text all = "";
    for (const auto& [name, value] : entriesOf(dicBaseValue)) {
        if (!all.isEmpty())
            all += ",";
        if (value.number() > 0)
            all += "+";
        all += value.toText();
        if (SData_Default::isNeet百分比(name))
            all += "%";
        all += SData_Default::getShowValueName(name.toText());
    }
    return all;
}

bool EquipmentModel::isFitJob(int role) const
{
    const auto* all = jobs.as<List>();
    return all && (all->indexOf(role) >= 0 || all->at(0) == -1);
}

void EquipmentModel::getFightValue(const Ref<RoleModel>& role) const
{
    for (const auto& [name, value] : entriesOf(dicBaseValue))
        role->onChangeValues(name.toText(), value);
    for (const auto& [name, value] : entriesOf(dicValues))
        if (isFightValue(name.toText()))
            role->onChangeValues(name.toText(), value);
    if (!buffs.isAbsent())
        role->onChangeValues(buffName(), buffs);
}

Text EquipmentModel::toText() const
{
    return Text(objectClass().name) + "：" + Name + "(nid=" + Value(NetID).toText()
        + ",baseid=" + Value(baseID).toText() + ")";
}
