// A moment, as scripts see it. Fields are local time unless they say UTC; months count from 0.

#pragma once

#include "object/class.h"

class Date final : public Object {
public:
    // Milliseconds since 1970. The device sets the clock that is read.
    static inline double (*now)() = [] { return 0.0; };

    void construct(Arguments); // nothing: now; one number: a time; year, month, day, hours, minutes, seconds, ms
    static Ref<Date> at(double time);

    double getTime() const { return time; }
    void setTime(double value) { time = value; }
    int getFullYear() const { return field(0, false); }
    int getMonth() const { return field(1, false); }
    int getDate() const { return field(2, false); }
    int getHours() const { return field(3, false); }
    int getMinutes() const { return field(4, false); }
    int getSeconds() const { return field(5, false); }
    int getMilliseconds() const { return field(6, false); }
    int getDay() const { return field(7, false); }
    int fullYear() const { return field(0, false); }
    int month() const { return field(1, false); }
    int date() const { return field(2, false); }
    int hours() const { return field(3, false); }
    int minutes() const { return field(4, false); }
    int seconds() const { return field(5, false); }
    int milliseconds() const { return field(6, false); }
    int day() const { return field(7, false); }
    int getUTCFullYear() const { return field(0, true); }
    int getUTCMonth() const { return field(1, true); }
    int getUTCDate() const { return field(2, true); }
    int getUTCHours() const { return field(3, true); }
    int getUTCMinutes() const { return field(4, true); }
    int getUTCSeconds() const { return field(5, true); }
    int getUTCDay() const { return field(7, true); }
    int getTimezoneOffset() const; // Minutes from local time to UTC.
    Text toText() const override;

    static double fromLocal(const int (&fields)[7]); // Overflowing fields carry over.
    static double fromUTC(const int (&fields)[7]);

    double time = 0;

private:
    int field(int index, bool isUTC) const;
};

template <>
Class& classOf<Date>();
