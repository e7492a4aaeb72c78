#include "StaticDatas/SData_Buff.h"

#include "shell/warn.h"

REFLECT(SData_Buff, Object, getInstance, entry, Dic, WidthIcon, getBuffByID, get解除衰减, SData_Buff_WORDS);

Ref<Object> SData_Buff::getBuffByID(const Value& id, const Value& role, const Value& from, const Value& info)
{
    const Value row = getInstance()->Dic[id];
    if (row.isAbsent()) {
        warn({ "没有该buff:" + id.toText() });
        return nullptr;
    }
    return tables::create(row["class"], "Fight_Buff", { role, row, from, info });
}

double SData_Buff::get解除衰减()
{
    const Value factor = getInstance()->Dic["配置"]["解除衰减"];
    return factor.isNumber() ? factor.number() : 0.5; // The server's table may come without settings.
}
