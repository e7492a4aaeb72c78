#include "Games/Fuben/Map/wary_way.h"

#include <algorithm>
#include <map>
#include <set>

Ref<List> waryWay(const Square& start, const Square& goal, const std::function<int(const Square&)>& priceOf)
{
    constexpr Square steps[] = { { 1, 0 }, { 0, 1 }, { -1, 0 }, { 0, -1 } };
    std::map<Square, int> left{ { goal, 0 } }; // What the rest of the way costs from there.
    std::set<std::pair<int, Square>> open{ { 0, goal } };
    while (!open.empty() && open.begin()->second != start) {
        const auto [cost, here] = open.extract(open.begin()).value();
        const int next = cost + priceOf(here);
        for (const Square& step : steps) {
            const Square before = here + step;
            const auto known = left.find(before);
            if ((known != left.end() && known->second <= next) || (before != start && priceOf(before) == 0))
                continue;
            if (known != left.end())
                open.erase({ known->second, before });
            left[before] = next;
            open.insert({ next, before });
        }
    }

    const Ref<List> way = list();
    if (!left.contains(start))
        return way;
    Square here = start, ahead = steps[0];
    way->add(here.toValue());
    while (here != goal) {
        const auto leadsOn = [&](const Square& step) {
            const auto next = left.find(here + step);
            return next != left.end() && next->second + priceOf(next->first) == left[here];
        };
        if (!leadsOn(ahead))
            ahead = *std::ranges::find_if(steps, leadsOn);
        here = here + ahead;
        way->add(here.toValue());
    }
    return way;
}
