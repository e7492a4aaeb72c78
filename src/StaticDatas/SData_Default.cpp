#include "StaticDatas/SData_Default.h"

REFLECT(SData_Default, Object, getInstance, entry, Dic, get奖励文字, isNeet百分比, getShowValueName);

Text SData_Default::get奖励文字(const Ref<List>& arr)
{
    Text result = "";
    for (int index = 0; index < arr->length(); ++index) {
        const Value reward = arr->at(index);
        if (index > 0)
            result += "，";
        if (reward["type"] == "文字")
            result += reward["内容"].text();
        else if (reward["type"] != "道具")
            result += reward["type"].text() + " x" + reward["数量"].toText();
    }
    return result;
}

bool SData_Default::isNeet百分比(const Value& vname)
{
    const Value names = entry("百分比属性");
    const auto* list = names.as<List>();
    return list && list->indexOf(vname) >= 0;
}

Text SData_Default::getShowValueName(const Text& key)
{
    const Value shown = entry("属性名转化")[key];
    return shown.isAbsent() ? key : shown.toText();
}
