#include "StaticDatas/SData_Strings.h"

REFLECT(SData_Strings, Object, setLanguage, getStringByGiftArray, getAlertString, SData_Strings_WORDS);

static Text describe(const Value& gift)
{
    const Value type = gift["Type"];
    const Text count = " x" + gift["Num"].toText();
    if (type == "金币" || type == "钻石")
        return type.text() + count;
    for (const auto& [kind, model, isCounted] : { std::tuple("武器", "wea", false), std::tuple("防具", "arm", false),
             std::tuple("道具", "item", true), std::tuple("素材", "mat", true) })
        if (const Value thing = gift[model]; type == kind && thing)
            return isCounted ? thing["Name"].text() + count : thing["Name"].text();
    return "";
}

Text SData_Strings::getStringByGiftArray(const Ref<List>& arr, const Text& strMid)
{
    Text result = "";
    for (int index = 0; index < arr->length(); ++index)
        result += (index > 0 ? strMid : Text()) + describe(arr->at(index));
    return result;
}

Text SData_Strings::getAlertString(const Text& str, const Ref<List>& value)
{
    Text result = "";
    const Ref<List> pieces = str.characters()->split("$");
    for (int index = 0; index < pieces->length(); ++index) {
        result += pieces->at(index).view();
        if (value && !value->at(index).isAbsent())
            result += value->at(index).toText();
    }
    return result;
}
