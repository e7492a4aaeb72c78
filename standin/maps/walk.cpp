#include "walk.h"

#include <algorithm>
#include <span>

static Square square(const Value& key)
{
    const std::string text = key.text().string();
    return { std::stoi(text), std::stoi(text.substr(text.find(':') + 1)) };
}

static bool is(const Value& component, const char* kind)
{
    return component["Name"].text().endsWith(std::string("_") + kind);
}

Walk::Walk(const Level& level, const MapFile& map)
    : m_level(level),
      m_map(map),
      m_start(level.find('@')),
      m_open(map.open)
{
    for (const auto& [place, component] : map.components) {
        if (is(component, "statue")) // A statue answers, and lets nobody in.
            m_open.erase(place);
        if (is(component, "Door"))
            m_exits.insert(place);
    }
    for (std::size_t index = 0; index < map.monsters.size(); ++index)
        for (const Square& step : around)
            m_danger[map.monsters[index] + step] |= Fights(1) << index;
}

void Walk::complain(const Square& place, const std::string& fault)
{
    m_faults.push_back(m_level.spot(place) + ": " + fault);
}

// The squares one comes to from there. Paired portals don't count: they are to be a help, not the only way.
std::vector<Square> Walk::steps(const Square& place, bool secrets) const
{
    if (m_exits.contains(place))
        return {}; // Nothing may lie behind an exit.
    if (const auto found = m_map.components.find(place); found != m_map.components.end())
        if (is(found->second, "portal") && (secrets || !found->second["Hide"]))
            return { square(found->second["Location"]) };
    std::vector<Square> next;
    for (const Square& step : sides)
        if (m_open.contains(place + step))
            next.push_back(place + step);
    return next;
}

std::set<Square> Walk::reached(bool secrets, const Fights* beaten, Fights* met) const
{
    std::set<Square> seen{ m_start };
    std::vector<Square> left{ m_start };
    while (!left.empty()) {
        const Square here = left.back();
        left.pop_back();
        for (const Square& next : steps(here, secrets)) {
            const auto danger = m_danger.find(next);
            const Fights waiting = beaten && danger != m_danger.end() ? danger->second & ~*beaten : 0;
            if (waiting && met)
                *met |= waiting;
            else if (!waiting && seen.insert(next).second)
                left.push_back(next);
        }
    }
    return seen;
}

int Walk::fewestFights() const
{
    std::set<Fights> layer{ 0 };
    for (int count = 0; count <= static_cast<int>(m_map.monsters.size()); ++count) {
        std::set<Fights> following;
        for (const Fights beaten : layer) {
            Fights met = 0;
            const std::set<Square> seen = reached(false, &beaten, &met);
            if (std::ranges::any_of(m_exits, [&](const Square& exit) { return seen.contains(exit); }))
                return count;
            for (Fights left = met; left; left &= left - 1)
                following.insert(beaten | (left & -left));
        }
        layer = following;
    }
    return -1;
}

std::set<Square> Walk::lost(const std::set<Square>& seen) const
{
    std::map<Square, std::vector<Square>> back;
    for (const Square& place : seen)
        for (const Square& next : steps(place, false))
            back[next].push_back(place);
    std::set<Square> lost = seen;
    std::vector<Square> left(m_exits.begin(), m_exits.end());
    for (const Square& exit : m_exits)
        lost.erase(exit);
    while (!left.empty()) {
        const Square here = left.back();
        left.pop_back();
        for (const Square& place : back[here])
            if (lost.erase(place))
                left.push_back(place);
    }
    return lost;
}

bool Walk::isNear(const std::set<Square>& seen, const Square& place, std::span<const Square> steps) const
{
    return std::ranges::any_of(steps, [&](const Square& step) { return seen.contains(place + step); });
}

std::vector<std::string> Walk::faults()
{
    const std::set<Square> seen = reached(true);
    if (!std::ranges::any_of(m_exits, [all = reached(false)](const Square& exit) { return all.contains(exit); }))
        complain(m_start, "no way leads from here to the exit");
    if (m_danger.contains(m_start))
        complain(m_start, "a monster stands beside the start");
    for (const Square& place : m_open)
        if (!seen.contains(place))
            complain(place, "nobody comes here");
    if (const std::set<Square> places = lost(seen); !places.empty())
        complain(*places.begin(), "whoever comes here finds no way to the exit");

    std::vector<std::pair<Square, std::string>> met; // All that one comes to, and what it is.
    for (const Square& monster : m_map.monsters)
        met.push_back({ monster, "monster" });
    for (const auto& [place, component] : m_map.components) {
        const std::string name = component["Name"].text().string();
        met.push_back({ place, name.substr(name.rfind('_') + 1) });
    }
    for (const auto& [place, name] : met) {
        if (!seen.contains(place) && !isNear(seen, place, sides))
            complain(place, "nobody comes to this " + name);
        if (name == "monster" || !m_open.contains(place))
            for (const Square& step : around) {
                const Square across{ place.row, place.column + step.column },
                    down{ place.row + step.row, place.column };
                const auto isOpen
                    = [&, here = place](const Square& one) { return one == here || m_open.contains(one); };
                if (seen.contains(place + step) && !isOpen(across) && !isOpen(down))
                    complain(place, "this " + name + " acts around a corner");
            }
        if (name == "statue" && std::ranges::count_if(sides, [&, here = place](const Square& step) {
                return seen.contains(here + step);
            }) != 1)
            complain(place, "a statue needs a niche, else a walk touches it by chance");
        if (name == "portal") {
            const Square target = square(m_map.components.at(place)["Location"]);
            if (!m_open.contains(target) || m_danger.contains(target) || m_map.components.contains(target))
                complain(place, "this portal's target is no quiet, free square");
        }
    }
    if (m_faults.empty())
        if (const int fights = fewestFights(); fights != m_level.fights)
            complain(
                m_start, "the exit takes " + std::to_string(fights) + " fights, not " + std::to_string(m_level.fights));
    return m_faults;
}
