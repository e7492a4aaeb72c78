#include "level.h"

#include <algorithm>
#include <filesystem>

static constexpr Square screen{ 4, 7 }; // What one sees to each side of the party.

bool Level::Meaning::has(std::string_view word) const { return std::ranges::find(more, word) != more.end(); }

Level::Level(const std::string& legend, const std::string& path) : m_path(path)
{
    id = std::stoi(std::filesystem::path(path).stem().string());
    Script script;
    script.read(legend);
    script.read(path);
    for (const Statement& statement : script.statements)
        read(statement);
    widen();
}

void Level::read(const Statement& line)
{
    Words words(line, {});
    const std::string& kind = line.words[0];
    if (kind == "level") {
        line.word(1); // The name is for those who read the text: the game has it from the server.
        theme = std::stoi(line.word(2));
    } else if (kind == "fights") {
        fights = std::stoi(line.word(1));
    } else if (kind == "map") {
        for (const Statement& row : line.below) {
            m_rows.push_back(row.words[0]);
            m_lines.push_back(row.number);
        }
    } else if (kind == "pair") {
        const char one = line.word(1)[0], other = line.word(2)[0];
        for (const char letter : { one, other })
            m_meanings[letter] = { "portal", { letter }, "mc_传送门", {} };
        m_portals[one] = { other, true };
        m_portals[other] = { one, true };
    } else if (kind == "jump") {
        const char here = line.word(1)[0], there = line.word(2)[0];
        m_meanings[here] = { "portal", { here }, "mc_传送阵", { "open" } };
        m_meanings[here].more.insert(m_meanings[here].more.end(), line.words.begin() + 3, line.words.end());
        m_meanings[there] = { "land", { there }, "", {} };
        m_portals[here] = { there, false };
    } else {
        const bool hasPicture = line.words.size() > 2;
        m_meanings[line.word(1)[0]] = { kind, line.word(1), hasPicture ? line.words[2] : "",
            { line.words.begin() + std::min<std::size_t>(3, line.words.size()), line.words.end() } };
    }
}

// A sea goes on beyond the drawing, as far as one sees.
void Level::widen()
{
    if (m_rows.empty())
        throw Error(m_path + " has no map");
    std::size_t width = 0;
    for (const std::string& row : m_rows)
        width = std::max(width, row.size());
    for (std::string& row : m_rows)
        row.resize(width, '#');
    const auto isSea = [](char letter) { return letter == '~'; };
    if (std::ranges::any_of(m_rows.front() + m_rows.back(), isSea)
        || std::ranges::any_of(m_rows, [&](const std::string& row) { return isSea(row[0]) || isSea(row.back()); })) {
        m_margin = screen;
        const auto beyond = [&](char letter) { return isSea(letter) ? '~' : '#'; };
        for (std::string& row : m_rows)
            row = std::string(screen.column, beyond(row[0])) + row + std::string(screen.column, beyond(row.back()));
        std::string above = m_rows.front(), below = m_rows.back();
        std::ranges::transform(above, above.begin(), beyond);
        std::ranges::transform(below, below.begin(), beyond);
        m_rows.insert(m_rows.begin(), screen.row, above);
        m_rows.insert(m_rows.end(), screen.row, below);
    }
    for (int row = 0; row < height(); ++row)
        for (int column = 0; column < this->width(); ++column)
            if (!m_meanings.contains(m_rows[row][column]))
                throw Error(spot({ row, column }) + ": " + m_rows[row][column] + " is not in the legend");
}

char Level::at(const Square& place) const
{
    const bool isInside = place.row >= 0 && place.row < height() && place.column >= 0 && place.column < width();
    return isInside ? m_rows[place.row][place.column] : '#';
}

Square Level::find(char letter) const
{
    std::vector<Square> found;
    for (int row = 0; row < height(); ++row)
        for (int column = 0; column < width(); ++column)
            if (m_rows[row][column] == letter)
                found.push_back({ row, column });
    if (found.size() != 1)
        throw Error(m_path + ": " + letter + " stands " + std::to_string(found.size()) + " times on the map");
    return found[0];
}

const Level::Meaning& Level::ground(const Square& place) const
{
    if (meaning(place).kind == "ground")
        return meaning(place);
    std::vector<std::pair<const Meaning*, int>> counts;
    for (const Square& step : around) {
        const Meaning& one = meaning(place + step);
        if (one.kind != "ground" || one.has("closed"))
            continue;
        const auto known = std::ranges::find(counts, &one, [](const auto& count) { return count.first; });
        known == counts.end() ? void(counts.push_back({ &one, 1 })) : void(++known->second);
    }
    const auto most = std::ranges::max_element(counts, {}, [](const auto& count) { return count.second; });
    return most == counts.end() ? m_meanings.at('.') : *most->first;
}

Square Level::landing(char letter) const
{
    const auto& [target, isPartner] = portal(letter);
    const Square there = find(target);
    if (!isPartner)
        return there;
    for (const Square& step : sides) {
        const Meaning& one = meaning(there + step);
        if ((one.kind == "ground" || one.kind == "item" || one.kind == "land") && !one.has("closed"))
            return there + step;
    }
    throw Error(spot(there) + ": nobody can stand before " + target);
}

// Levels 1 to 5 borrow the fights of 1101 to 1105.
int Level::fight(const Meaning& monster) const
{
    return (id > 1000 ? id : 1100 + id) * 100 + std::stoi(monster.letter);
}

std::string Level::spot(const Square& place) const
{
    const int row = std::clamp(place.row - m_margin.row, 0, static_cast<int>(m_lines.size()) - 1);
    return m_path + ":" + std::to_string(m_lines[row]) + ":" + std::to_string(place.column - m_margin.column + 5);
}
