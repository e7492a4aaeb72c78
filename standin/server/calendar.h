// Times as the client reads them: "2025-01-01 08:00:00". The server's clocks are eight hours
// ahead of UTC, wherever it runs.

#pragma once

#include <string>

namespace Calendar {

std::string text(double time); // `time`: milliseconds since 1970.
double time(const std::string& text);
int day(double time); // Goes up by one at each midnight.

} // namespace Calendar
