#include "launcher/ToolANE_StringBuild.h"

#include "object/numbers.h"

REFLECT(ToolANE_StringBuild, Object, getHTMLText, on去除空格回车, rebuild_by_length, getNewSTRBySlip, replaceSTR,
    getArr_By_split, get中文替换, str2UTF8, getTypeOfPermission);

Text ToolANE_StringBuild::getHTMLText(const Text& text, unsigned color, int size, bool 粗体)
{
    const Text escaped = text.replaced("<", "&lt;").replaced(">", "&gt;");
    const std::string look = std::to_string(size > 0 ? size : 20) + "'COLOR='#" + numberToString(color, 16);
    return Text("<FONT SIZE='" + look + "'>") + (粗体 ? "<b>" + escaped + "</b>" : escaped) + "</FONT>";
}

Text ToolANE_StringBuild::on去除空格回车(const Text& text)
{
    std::string kept = text.string();
    std::erase_if(
        kept, [](char letter) { return letter == '\n' || letter == '\t' || letter == '\r' || letter == ' '; });
    return kept;
}

Text ToolANE_StringBuild::rebuild_by_length(const Text& text, int limit, bool _区分中文)
{
    if (!_区分中文)
        return text.substring(0, limit);
    int count = 0;
    for (int width = 0; width < limit && count < text.length(); ++count)
        width += text.unitAt(count) >= firstWide ? 2 : 1;
    return text.substring(0, count);
}

Text ToolANE_StringBuild::getNewSTRBySlip(const Text& text, const Text& part) { return text.replaced(part, ""); }

Text ToolANE_StringBuild::replaceSTR(const Text& text, const Text& part, const Text& replacement)
{
    if (part.isEmpty() && !text.isEmpty()) // An empty part stands between any two characters.
        return text.characters()->split("")->join(replacement);
    return text.replaced(part, replacement);
}

Ref<List> ToolANE_StringBuild::getArr_By_split(const Text& text, const Text& separator, const Text& _类型转换)
{
    const Ref<List> parts = text.characters()->split(separator);
    for (Value& part : parts->items)
        if (_类型转换 == "int")
            part = part.integer();
        else if (_类型转换 == "Number")
            part = part.number();
    return parts;
}

Text ToolANE_StringBuild::encoded(const Text& text, std::u16string_view mark)
{
    std::u16string result;
    for (const char16_t unit : text.units())
        if (unit < firstWide)
            result += unit;
        else
            result.append(mark).append(Text(std::to_string(unit)).units()).append(mark);
    return Text::fromUnits(result);
}

Text ToolANE_StringBuild::get中文替换(const Text& text)
{
    if (!text.contains("$"))
        return encoded(text, u"$");
    const std::u16string units = text.units();
    std::u16string result;
    for (std::size_t at = 0; at < units.size(); ++at) {
        std::size_t end = at + 1;
        int code = 0;
        while (units[at] == u'$' && end < units.size() && units[end] >= u'0' && units[end] <= u'9' && code < 0x10000)
            code = code * 10 + (units[end++] - u'0');
        const bool isCode = end > at + 1 && end < units.size() && units[end] == u'$' && code < 0x10000;
        result += isCode ? static_cast<char16_t>(code) : units[at];
        if (isCode)
            at = end;
    }
    return Text::fromUnits(result);
}

Text ToolANE_StringBuild::getTypeOfPermission(const Text& word)
{
    static constexpr std::pair<const char*, const char*> permissions[]
        = { { "写存储", "WRITE_EXTERNAL_STORAGE" }, { "读存储", "READ_EXTERNAL_STORAGE" }, { "蓝牙", "BLUETOOTH" },
              { "发短信", "SEND_SMS" }, { "网络状态", "ACCESS_NETWORK_STATE" }, { "wifi状态", "ACCESS_WIFI_STATE" },
              { "电池状态", "BATTERY_STATS" }, { "手机状态", "READ_PHONE_STATE" }, { "闪光灯", "FLASHLIGHT" },
              { "电话薄", "READ_CONTACTS" }, { "震动", "VIBRATE" } };
    for (const auto& [known, permission] : permissions)
        if (word == known)
            return Text("android.permission.") + permission;
    return word;
}
