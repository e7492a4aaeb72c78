#include "object/date.h"

#include <chrono>
#include <cmath>
#include <ctime>

REFLECT(Date, Object, time, getTime, setTime, getFullYear, getMonth, getDate, getHours, getMinutes, getSeconds,
    getMilliseconds, getDay, getUTCFullYear, getUTCMonth, getUTCDate, getUTCHours, getUTCMinutes, getUTCSeconds,
    getUTCDay, getTimezoneOffset, readonly(fullYear), readonly(month), readonly(date), readonly(hours),
    readonly(minutes), readonly(seconds), readonly(milliseconds), readonly(day));

namespace {

bool isValid(double time) { return std::abs(time) <= 8.64e15; }

std::tm fieldsOf(double time, bool isUTC)
{
    std::tm fields{};
    const auto seconds = static_cast<std::time_t>(std::floor(time / 1000));
    isUTC ? gmtime_r(&seconds, &fields) : localtime_r(&seconds, &fields);
    return fields;
}

double fromFields(const int (&fields)[7], bool isUTC)
{
    std::tm parts{};
    parts.tm_year = fields[0] - 1900;
    parts.tm_mon = fields[1];
    parts.tm_mday = fields[2];
    parts.tm_hour = fields[3];
    parts.tm_min = fields[4];
    parts.tm_sec = fields[5];
    parts.tm_isdst = -1;
    return static_cast<double>(isUTC ? timegm(&parts) : mktime(&parts)) * 1000 + fields[6];
}

} // namespace

void Date::construct(Arguments given)
{
    if (given.size() < 2) {
        time = given.size() == 0 ? now() : given[0].number();
        return;
    }
    int fields[7] = { 0, 0, 1 };
    for (std::size_t index = 0; index < std::min<std::size_t>(given.size(), 7); ++index)
        fields[index] = given[index].integer();
    time = fromLocal(fields);
}

Ref<Date> Date::at(double time)
{
    const Value value = time;
    return make<Date>(Arguments(&value, 1));
}

int Date::field(int index, bool isUTC) const
{
    if (!isValid(time))
        return 0;
    const std::tm fields = fieldsOf(time, isUTC);
    const int all[] = { fields.tm_year + 1900, fields.tm_mon, fields.tm_mday, fields.tm_hour, fields.tm_min,
        fields.tm_sec, static_cast<int>(std::fmod(std::fmod(time, 1000) + 1000, 1000)), fields.tm_wday };
    return all[index];
}

int Date::getTimezoneOffset() const
{
    return isValid(time) ? static_cast<int>(-fieldsOf(time, false).tm_gmtoff / 60) : 0;
}

double Date::fromLocal(const int (&fields)[7]) { return fromFields(fields, false); }
double Date::fromUTC(const int (&fields)[7]) { return fromFields(fields, true); }

Text Date::toText() const
{
    if (!isValid(time))
        return "Invalid Date";
    char buffer[64];
    const std::tm fields = fieldsOf(time, false);
    return std::string(buffer, std::strftime(buffer, sizeof buffer, "%a %b %e %H:%M:%S GMT%z %Y", &fields));
}
