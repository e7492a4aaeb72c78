#include "script/parser/GlobalNames.h"

#include "object/console.h"
#include "object/numbers.h"

#include <cmath>

namespace {

constexpr std::string_view unreserved = "-_.!~*'()";
constexpr std::string_view reserved = ";/?:@&=+$,#"; // What gives an address its structure.
constexpr std::string_view digits = "0123456789ABCDEF";

bool isLetterOrDigit(char letter)
{
    return (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z') || (letter >= '0' && letter <= '9');
}

Text escape(const Text& text, std::string_view kept)
{
    std::string result;
    for (const char letter : text.view())
        if (isLetterOrDigit(letter) || unreserved.find(letter) != unreserved.npos || kept.find(letter) != kept.npos)
            result += letter;
        else
            result.append(1, '%').append(1, digits[letter >> 4 & 15]).append(1, digits[letter & 15]);
    return result;
}

Text unescape(const Text& text, std::string_view kept)
{
    std::string result;
    const std::string_view given = text.view();
    for (std::size_t index = 0; index < given.size(); ++index) {
        if (given[index] != '%') {
            result += given[index];
            continue;
        }
        const std::string_view code = given.substr(index + 1, 2);
        if (code.size() < 2 || code.find_first_not_of("0123456789abcdefABCDEF") != code.npos)
            throw Error("URI: " + text.string());
        const char letter = static_cast<char>(leadingInteger(code, 16));
        if (kept.find(letter) != kept.npos)
            result.append(given.substr(index, 3));
        else
            result += letter;
        index += 2;
    }
    return Text::fromOutside(result);
}

bool isXMLName(const Text& text)
{
    const std::string_view name = text.view();
    for (std::size_t index = 0; index < name.size(); ++index) {
        const char letter = name[index];
        const bool isStart = (isLetterOrDigit(letter) && letter > '9') || letter == '_' || (letter & 0x80);
        if (!isStart && (index == 0 || !(isLetterOrDigit(letter) || letter == '-' || letter == '.')))
            return false;
    }
    return !name.empty();
}

void trace(Arguments values)
{
    std::string line;
    for (const Value& value : values)
        line.append(line.empty() ? "" : " ").append(value.toText().view());
    Console::write(line);
}

} // namespace

void enterGlobalNames(GenTree::Names& names)
{
    const std::pair<Key, Value> all[]
        = { { "trace", Function([](Arguments values) { trace(values); }) }, { "Number", Class::named("Number") },
              { "int", Class::named("int") }, { "uint", Class::named("uint") }, { "String", Class::named("String") },
              { "parseInt", Function([](const Text& text, int radix) { return leadingInteger(text, radix); }) },
              { "parseFloat", Function([](const Text& text) { return leadingNumber(text); }) },
              { "isNaN", Function([](const Value& value) { return std::isnan(value.number()); }) },
              { "isXMLName", Function([](const Text& text) { return isXMLName(text); }) },
              { "decodeURI", Function([](const Text& text) { return unescape(text, reserved); }) },
              { "decodeURIComponent", Function([](const Text& text) { return unescape(text, ""); }) },
              { "encodeURI", Function([](const Text& text) { return escape(text, reserved); }) },
              { "encodeURIComponent", Function([](const Text& text) { return escape(text, ""); }) } };
    for (const auto& [name, value] : all)
        names[name.id()] = value;
}
