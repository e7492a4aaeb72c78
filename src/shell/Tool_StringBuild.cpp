#include "shell/Tool_StringBuild.h"

#include "object/numbers.h"

#include <cmath>

REFLECT(Tool_StringBuild, ToolANE_StringBuild, insertInto, onInsertF, get中文替换, on仅数字英文, on仅数字, on仅英文,
    isNumberStr, isMathStr, isEnglishChar);

namespace {

constexpr std::u16string_view mark = u"##"; // The mark on both sides of a character's code.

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

Text Tool_StringBuild::insertInto(const Text& text, const Text& added, int index)
{
    return text.slice(0, index) + added + text.slice(index);
}

Text Tool_StringBuild::get中文替换(const Text& text, bool encode)
{
    return encode ? encoded(text, mark) : decoded(text);
}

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
