// The conversions between numbers and texts that data, scripts and the server share, each defined for every input.

#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// The shortest text that reads back as the same number, without ".0": "5", "5.1", "1e+21", "NaN".
std::string numberToString(double);
std::string numberToString(double, int radix); // Whole numbers in another radix, from 2 to 36.

// Blanks around it are left out, "0x" is read, and "" is 0; what is no number as a whole gives NaN.
double stringToNumber(std::string_view);
double leadingNumber(std::string_view); // The number that the text begins with: "12px" gives 12.
double leadingInteger(std::string_view, int radix = 0);

// Cut toward zero and wrapped to 32 bits; 0 for NaN and the infinities.
std::int32_t wrapToInt32(double);
inline std::int32_t toInt32(double number)
{
    return number > -0x1p31 && number < 0x1p31 ? static_cast<std::int32_t>(number) : wrapToInt32(number);
}
inline std::uint32_t toUint32(double number) { return static_cast<std::uint32_t>(toInt32(number)); }
