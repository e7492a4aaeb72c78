#include "Games/Fuben/Map/Square.h"

#include "object/list.h"

#include <charconv>

Text Square::key() const { return std::to_string(row) + ":" + std::to_string(column); }
Value Square::toValue() const { return list({ row, column }); }
Square Square::fromValue(const Value& value) { return { value[0].integer(), value[1].integer() }; }

std::optional<Square> Square::parse(const Text& key)
{
    const std::string text = key.replaced("：", ":").string(); // A wide colon is easily typed by hand.
    const char* const end = text.data() + text.size();
    Square square;
    const auto [colon, noRow] = std::from_chars(text.data(), end, square.row);
    if (noRow != std::errc() || colon == end || *colon != ':')
        return {};
    const auto [rest, noColumn] = std::from_chars(colon + 1, end, square.column);
    if (noColumn != std::errc() || rest != end)
        return {};
    return square;
}
