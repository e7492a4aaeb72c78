// The roads of the town: a loop of way points, and branches that lead from some of them to doors.

#pragma once

#include "object/value.h"

#include <map>
#include <vector>

struct CityRoads {
    explicit CityRoads(const Value& table); // `table`: "主路" and "支线".

    // The points that somebody passes who stands at a point and walks to another place of the loop, and on to the end
    // of the branch that begins there. `choice`, from 0 to 1, says which place. Empty: he stays.
    std::vector<int> getRadomRoad(int point, double choice) const;
    int placeFor(double choice) const { return static_cast<int>(choice * static_cast<double>(loop.size())); }

    std::vector<int> loop;
    std::map<int, std::vector<int>> branches; // The branches by the point of the loop where they begin.

private:
    void getRoadToPoint(std::size_t from, std::size_t to, std::vector<int>& road) const; // Once around for one place.
};
