#include "object/numbers.h"

#include "object/text.h"

#include <charconv>
#include <cmath>
#include <cstring>
#include <limits>

namespace {

bool startsDecimal(std::string_view text) // std::from_chars also takes "inf" and "nan".
{
    if (text.starts_with('-'))
        text.remove_prefix(1);
    return !text.empty() && (text[0] == '.' || (text[0] >= '0' && text[0] <= '9'));
}

// Reads a number at the start of the text and cuts it off; NaN, with the text as it was, when there is none.
double takeNumber(std::string_view& text)
{
    std::string_view rest = text;
    if (rest.starts_with('+') && !rest.starts_with("+-"))
        rest.remove_prefix(1);
    const double sign = rest.starts_with('-') ? -1 : 1;
    if (const std::string_view word = "Infinity"; rest.substr(sign < 0).starts_with(word)) {
        text = rest.substr((sign < 0) + word.size());
        return sign * std::numeric_limits<double>::infinity();
    }
    if (!startsDecimal(rest))
        return NAN;
    double number = 0;
    const auto [end, error] = std::from_chars(rest.data(), rest.data() + rest.size(), number);
    if (error == std::errc::result_out_of_range) { // A zero or an infinity, by the sign of the exponent.
        const std::string digits(rest.data(), end);
        number = std::strtod(digits.c_str(), nullptr);
    } else if (error != std::errc()) {
        return NAN;
    }
    text = rest.substr(end - rest.data());
    return number;
}

} // namespace

std::string numberToString(double number)
{
    if (std::isnan(number))
        return "NaN";
    if (std::isinf(number))
        return number < 0 ? "-Infinity" : "Infinity";
    if (number == 0)
        return "0";
    char buffer[32];
    if (std::abs(number) < 1e15 && number == std::trunc(number))
        return { buffer, std::to_chars(buffer, std::end(buffer), static_cast<std::int64_t>(number)).ptr };

    // The digits and the exponent, set as scripts write them: plain from 1e-6 up to 1e21.
    const char* end = std::to_chars(buffer, std::end(buffer), std::abs(number), std::chars_format::scientific).ptr;
    const char* mark = static_cast<const char*>(std::memchr(buffer, 'e', end - buffer));
    int exponent = 0;
    std::from_chars(mark + (mark[1] == '+' ? 2 : 1), end, exponent);
    std::string digits(buffer, mark - buffer);
    if (digits.size() > 1)
        digits.erase(1, 1);
    const int count = static_cast<int>(digits.size());
    std::string text = number < 0 ? "-" : "";
    if (exponent >= 21 || exponent < -6) {
        text += digits[0];
        if (count > 1)
            text.append(".").append(digits, 1);
        return text + (exponent < 0 ? "e-" : "e+") + std::to_string(std::abs(exponent));
    }
    if (exponent < 0)
        return text.append("0.").append(-exponent - 1, '0') + digits;
    if (exponent >= count - 1)
        return text.append(digits).append(exponent - count + 1, '0');
    return text.append(digits, 0, exponent + 1).append(".").append(digits, exponent + 1);
}

std::string numberToString(double number, int radix)
{
    if (radix == 10 || radix < 2 || radix > 36 || !(std::abs(number) < 0x1p63))
        return numberToString(number);
    char buffer[70];
    return { buffer, std::to_chars(buffer, std::end(buffer), static_cast<std::int64_t>(number), radix).ptr };
}

double stringToNumber(std::string_view text)
{
    text = trim(text);
    if (text.empty())
        return 0;
    if (const std::string_view unsignedText = text.substr(text[0] == '-');
        unsignedText.starts_with("0x") || unsignedText.starts_with("0X"))
        return unsignedText.find_first_not_of("0123456789abcdefABCDEF", 2) == text.npos ? leadingInteger(text, 16)
                                                                                        : NAN;
    const double number = takeNumber(text);
    return text.empty() ? number : NAN;
}

double leadingNumber(std::string_view text)
{
    text = trim(text);
    return takeNumber(text);
}

double leadingInteger(std::string_view text, int radix)
{
    text = trim(text);
    const bool isNegative = text.starts_with('-');
    if (isNegative || text.starts_with('+'))
        text.remove_prefix(1);
    if ((radix == 0 || radix == 16) && (text.starts_with("0x") || text.starts_with("0X"))) {
        text.remove_prefix(2);
        radix = 16;
    }
    if (radix == 0)
        radix = 10;
    double number = NAN;
    for (const char letter : text) {
        const int digit = letter >= '0' && letter <= '9' ? letter - '0'
            : letter >= 'a' && letter <= 'z'             ? letter - 'a' + 10
            : letter >= 'A' && letter <= 'Z'             ? letter - 'A' + 10
                                                         : 99;
        if (digit >= radix)
            break;
        number = (std::isnan(number) ? 0 : number) * radix + digit;
    }
    return isNegative ? -number : number;
}

std::int32_t wrapToInt32(double number)
{
    if (!std::isfinite(number))
        return 0;
    return static_cast<std::int32_t>(static_cast<std::int64_t>(std::fmod(std::trunc(number), 0x1p32)));
}
