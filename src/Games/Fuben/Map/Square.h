// A place on a dungeon's grid. Records name it by its key: "12:11" is row 12, column 11.

#pragma once

#include "object/value.h"

#include <array>
#include <compare>
#include <optional>

struct Square {
    int row = 0;
    int column = 0;

    auto operator<=>(const Square&) const = default;
    Square operator+(const Square& other) const { return { row + other.row, column + other.column }; }

    Text key() const;
    Value toValue() const; // [row, column]
    static std::optional<Square> parse(const Text& key); // Nothing for what is no key.
    static Square fromValue(const Value& rowAndColumn);
};

// The eight neighbours, in the order in which the party minds them.
inline constexpr std::array<Square, 8> neighbours{ { { -1, -1 }, { -1, 0 }, { -1, 1 }, { 0, -1 }, { 0, 1 }, { 1, -1 },
    { 1, 0 }, { 1, 1 } } };
