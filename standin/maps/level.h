// A dungeon level as its text draws it. README.md tells how to write one.

#pragma once

#include "art/script.h"

#include <array>
#include <compare>

struct Square {
    int row = 0;
    int column = 0;

    auto operator<=>(const Square&) const = default;
    Square operator+(const Square& other) const { return { row + other.row, column + other.column }; }
    std::string key() const { return std::to_string(row) + ":" + std::to_string(column); }
};
inline constexpr std::array<Square, 4> sides{ { { 1, 0 }, { 0, 1 }, { -1, 0 }, { 0, -1 } } };
inline constexpr std::array<Square, 8> around{ { { -1, -1 }, { -1, 0 }, { -1, 1 }, { 0, 1 }, { 1, 1 }, { 1, 0 },
    { 1, -1 }, { 0, -1 } } };

class Level {
public:
    Level(const std::string& legend, const std::string& path); // Its file has the level's number as name.

    // What a letter stands for: a line of the legend or of the level itself.
    struct Meaning {
        std::string kind;
        std::string letter;
        std::string picture;
        std::vector<std::string> more;

        bool has(std::string_view word) const;
        int number() const { return more.empty() ? 0 : std::atoi(more[0].c_str()); }
    };
    struct Portal {
        char target;
        bool isPartner; // True: the target is a portal that leads back.
    };

    int height() const { return static_cast<int>(m_rows.size()); }
    int width() const { return static_cast<int>(m_rows[0].size()); }
    char at(const Square&) const; // A wall beyond the edges.
    const Meaning& meaning(const Square& place) const { return m_meanings.at(at(place)); }
    const Meaning& ground(const Square&) const; // Things stand on what lies most around them.
    Square find(char letter) const; // The only square with the letter.
    const Portal& portal(char letter) const { return m_portals.at(letter); }
    Square landing(char portal) const; // The place where it puts the party: on its target, or before its partner.
    int fight(const Meaning& monster) const;
    std::string spot(const Square&) const; // The place in the text, as editors write it.

    int id = 0;
    int theme = 1;
    int fights = 0; // The fewest fights that lead to the exit.

private:
    void read(const Statement&);
    void widen();

    std::string m_path;
    std::map<char, Meaning> m_meanings;
    std::map<char, Portal> m_portals;
    std::vector<std::string> m_rows;
    std::vector<int> m_lines; // The line numbers of the rows in the text.
    Square m_margin;
};
