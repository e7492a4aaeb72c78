#include "Games/Town/CityRoads.h"

#include "object/class.h"

#include <algorithm>

static std::vector<int> pointsOf(const Value& list)
{
    std::vector<int> points;
    if (const auto* values = list.as<List>())
        for (const Value& value : values->items)
            points.push_back(value.integer());
    return points;
}

CityRoads::CityRoads(const Value& table) : loop(pointsOf(table["主路"]))
{
    if (const auto* all = table["支线"].as<Map>())
        for (const auto& [point, branch] : *all)
            if (std::vector<int> points = pointsOf(branch); !points.empty())
                branches[Value(point).integer()] = std::move(points);
}

void CityRoads::getRoadToPoint(std::size_t from, std::size_t to, std::vector<int>& road) const
{
    do {
        from = (from + 1) % loop.size();
        road.push_back(loop[from]);
    } while (from != to);
}

std::vector<int> CityRoads::getRadomRoad(int point, double choice) const
{
    std::vector<int> road;
    if (loop.empty())
        return road;
    const std::size_t to = placeFor(choice);
    if (const auto place = std::ranges::find(loop, point); place != loop.end()) {
        if (loop[to] == point)
            return road;
        getRoadToPoint(place - loop.begin(), to, road);
        if (const auto branch = branches.find(loop[to]); branch != branches.end())
            road.insert(road.end(), branch->second.begin(), branch->second.end());
        return road;
    }
    for (const auto& [junction, branch] : branches) {
        const auto start = std::ranges::find(loop, junction);
        if (std::ranges::find(branch, point) == branch.end() || start == loop.end())
            continue;
        road.assign(branch.rbegin() + 1, branch.rend()); // People stop on a branch only at its end.
        road.push_back(junction);
        getRoadToPoint(start - loop.begin(), to, road);
        break;
    }
    return road;
}
