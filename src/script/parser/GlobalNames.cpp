#include "script/parser/GlobalNames.h"

#include "object/console.h"
#include "object/numbers.h"
#include "object/uri.h"

#include <cmath>

namespace {

bool isLetterOrDigit(char letter)
{
    return (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z') || (letter >= '0' && letter <= '9');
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
              { "decodeURI", Function([](const Text& text) { return decodeUri(text, reservedInUri); }) },
              { "decodeURIComponent", Function([](const Text& text) { return decodeUri(text); }) },
              { "encodeURI", Function([](const Text& text) { return encodeUri(text, reservedInUri); }) },
              { "encodeURIComponent", Function([](const Text& text) { return encodeUri(text); }) } };
    for (const auto& [name, value] : all)
        names[name.id()] = value;
}
