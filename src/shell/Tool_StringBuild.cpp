#include "shell/Tool_StringBuild.h"

#include "object/numbers.h"

#include <cmath>

REFLECT(Tool_StringBuild, Object, getHTMLText, on去除空格回车, rebuild_by_length, getNewSTRBySlip, replaceSTR,
    insertInto, onInsertF, getArr_By_split, get中文替换, on仅数字英文, on仅数字, on仅英文, isNumberStr, isMathStr,
    isEnglishChar);

namespace {

constexpr int firstWide = 10000; // Characters from this code on count as Chinese.
constexpr std::u16string_view mark = u"##"; // On both sides of the code of a character.

bool isDigit(char letter) { return letter >= '0' && letter <= '9'; }
bool isLetter(char letter) { return (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z'); }

template <class IsKept>
Text only(const Text& text, IsKept isKept)
{
    std::string kept;
    for (const char letter : text.view())
        if (isKept(letter))
            kept += letter;
    return kept;
}

Text encoded(const Text& text)
{
    std::u16string result;
    for (const char16_t unit : text.units())
        if (unit < firstWide)
            result += unit;
        else
            result.append(mark).append(Text(std::to_string(unit)).units()).append(mark);
    return Text::fromUnits(result);
}

Text decoded(const Text& text)
{
    const std::u16string units = text.units();
    std::u16string_view rest = units;
    std::u16string result;
    while (true) {
        const std::size_t open = rest.find(mark);
        const std::size_t close = open == rest.npos ? open : rest.find(mark, open + mark.size());
        if (close == rest.npos)
            return Text::fromUnits(result.append(rest));
        result += rest.substr(0, open);
        const std::u16string_view code = rest.substr(open + mark.size(), close - open - mark.size());
        result += static_cast<char16_t>(toInt32(stringToNumber(Text::fromUnits(code))));
        rest.remove_prefix(close + mark.size());
    }
}

} // namespace

Text Tool_StringBuild::getHTMLText(const Text& text, unsigned color, int size, bool 粗体)
{
    const Text escaped = text.replaced("<", "&lt;").replaced(">", "&gt;");
    const std::string look = std::to_string(size > 0 ? size : 20) + "'COLOR='#" + numberToString(color, 16);
    return Text("<FONT SIZE='" + look + "'>") + (粗体 ? "<b>" + escaped + "</b>" : escaped) + "</FONT>";
}

Text Tool_StringBuild::on去除空格回车(const Text& text)
{
    return only(text, [](char letter) { return !std::strchr("\n\t\r ", letter) || !letter; });
}

Text Tool_StringBuild::rebuild_by_length(const Text& text, int limit, bool _区分中文)
{
    if (!_区分中文)
        return text.substring(0, limit);
    int count = 0;
    for (int width = 0; width < limit && count < text.length(); ++count)
        width += text.unitAt(count) >= firstWide ? 2 : 1;
    return text.substring(0, count);
}

Text Tool_StringBuild::getNewSTRBySlip(const Text& text, const Text& part) { return text.replaced(part, ""); }

Text Tool_StringBuild::replaceSTR(const Text& text, const Text& part, const Text& replacement)
{
    if (part.isEmpty() && !text.isEmpty()) // Then it stands between any two characters.
        return text.characters()->split("")->join(replacement);
    return text.replaced(part, replacement);
}

Text Tool_StringBuild::insertInto(const Text& text, const Text& added, int index)
{
    return text.slice(0, index) + added + text.slice(index);
}

Ref<List> Tool_StringBuild::getArr_By_split(const Text& text, const Text& separator, const Text& _类型转换)
{
    const Ref<List> parts = text.characters()->split(separator);
    for (Value& part : parts->items)
        if (_类型转换 == "int")
            part = part.integer();
        else if (_类型转换 == "Number")
            part = part.number();
    return parts;
}

Text Tool_StringBuild::get中文替换(const Text& text, bool encode) { return encode ? encoded(text) : decoded(text); }

Text Tool_StringBuild::on仅数字英文(const Text& text)
{
    return only(text, [](char letter) { return isDigit(letter) || isLetter(letter); });
}

Text Tool_StringBuild::on仅数字(const Text& text) { return only(text, isDigit); }
Text Tool_StringBuild::on仅英文(const Text& text) { return only(text, isLetter); }

bool Tool_StringBuild::isNumberStr(const Text& text)
{
    const double number = stringToNumber(text);
    return text == "0" || (number != 0 && !std::isnan(number));
}

bool Tool_StringBuild::isMathStr(const Text& text) { return text == "+" || text == "-" || text == "." || text == ","; }

bool Tool_StringBuild::isEnglishChar(const Text& text) { return !text.isEmpty() && isLetter(text.view()[0]); }
