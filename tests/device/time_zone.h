// A device that stands elsewhere, for as long as this lives: TimeZone here("CET-1"); // an hour ahead of UTC

#pragma once

#include <cstdlib>
#include <ctime>
#include <string>

class TimeZone {
public:
    explicit TimeZone(const char* zone)
    {
        if (const char* former = std::getenv("TZ"))
            m_former = former;
        set(zone);
    }
    ~TimeZone() { m_former.empty() ? static_cast<void>(unsetenv("TZ")) : set(m_former.c_str()); }

private:
    static void set(const char* zone)
    {
        setenv("TZ", zone, 1);
        tzset();
    }
    std::string m_former;
};
