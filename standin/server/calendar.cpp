#include "server/calendar.h"

#include "object/date.h"

#include <cmath>
#include <cstdio>

std::string Calendar::text(double time)
{
    const Ref<Date> date = Date::at(time);
    char text[32];
    std::snprintf(text, sizeof text, "%04d-%02d-%02d %02d:%02d:%02d", date->getFullYear(), date->getMonth() + 1,
        date->getDate(), date->getHours(), date->getMinutes(), date->getSeconds());
    return text;
}

double Calendar::time(const std::string& text)
{
    int fields[7] = {};
    std::sscanf(
        text.c_str(), "%d-%d-%d %d:%d:%d", &fields[0], &fields[1], &fields[2], &fields[3], &fields[4], &fields[5]);
    --fields[1];
    return Date::fromLocal(fields);
}

int Calendar::day(double time)
{
    constexpr double offset = 8 * 3600000, length = 86400000;
    return static_cast<int>(std::floor((time + offset) / length));
}
