// Walks through a finished map by the game's own rules, and tells what would spoil it.

#pragma once

#include "map_file.h"

class Walk {
public:
    Walk(const Level&, const MapFile&);
    std::vector<std::string> faults();

private:
    using Fights = std::uint64_t; // A bit for each monster.

    // `secrets`: hidden portals count. `beaten`: no other fight is fought, and `met` gets those that would be.
    std::set<Square> reached(bool secrets, const Fights* beaten = nullptr, Fights* met = nullptr) const;
    std::vector<Square> steps(const Square&, bool secrets) const;
    int fewestFights() const; // The fewest fights on the way to the exit; -1 if there is no way.
    std::set<Square> lost(const std::set<Square>& seen) const; // The squares from where no way leads to the exit.
    bool isNear(const std::set<Square>&, const Square&, std::span<const Square> steps) const;
    void complain(const Square& place, const std::string& fault);

    const Level& m_level;
    const MapFile& m_map;
    const Square m_start;
    std::set<Square> m_open;
    std::set<Square> m_exits;
    std::map<Square, Fights> m_danger; // The monsters that attack whoever comes there.
    std::vector<std::string> m_faults;
};
