#include "StaticDatas/SData_Identify.h"

#include <map>

REFLECT(SData_Identify, Object, getInstance, entry, Dic, getPrice);

int SData_Identify::getPrice(const Value& tar)
{
    std::map<int, Value> pricesUpTo;
    if (const auto* rows = getInstance()->Dic.as<Map>())
        for (const auto& [level, prices] : *rows)
            pricesUpTo[level.integer()] = prices;
    const int level = tar["lv"].integer();
    if (level <= 0 || pricesUpTo.empty())
        return 0;
    const auto bracket = pricesUpTo.lower_bound(level);
    const Value& prices = bracket != pricesUpTo.end() ? bracket->second : pricesUpTo.rbegin()->second;
    return prices[tar["rank"]].integer();
}
