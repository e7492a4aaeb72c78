#include "server/calendar.h"

#include "object/date.h"

#include <cmath>
#include <cstdio>

static constexpr double aheadOfUTC = 8 * 3600000;

std::string Calendar::text(double time)
{
    const Ref<Date> date = Date::at(time + aheadOfUTC);
    char text[32];
    std::snprintf(text, sizeof text, "%04d-%02d-%02d %02d:%02d:%02d", date->getUTCFullYear(), date->getUTCMonth() + 1,
        date->getUTCDate(), date->getUTCHours(), date->getUTCMinutes(), date->getUTCSeconds());
    return text;
}

double Calendar::time(const std::string& text)
{
    int fields[7] = {};
    std::sscanf(
        text.c_str(), "%d-%d-%d %d:%d:%d", &fields[0], &fields[1], &fields[2], &fields[3], &fields[4], &fields[5]);
    --fields[1];
    return Date::fromUTC(fields) - aheadOfUTC;
}

int Calendar::day(double time)
{
    constexpr double length = 86400000;
    return static_cast<int>(std::floor((time + aheadOfUTC) / length));
}
