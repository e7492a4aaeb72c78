// What scripts find under "Math".

#include "object/class.h"
#include "object/random.h"

#include <cmath>
#include <limits>
#include <numbers>

class Math final : public Object {
public:
    static constexpr double PI = std::numbers::pi;
    static constexpr double E = std::numbers::e;
    static constexpr double SQRT2 = std::numbers::sqrt2;

    static double abs(double x) { return std::abs(x); }
    static double ceil(double x) { return std::ceil(x); }
    static double floor(double x) { return std::floor(x); }
    static double round(double x) { return std::floor(x + 0.5); }
    static double sqrt(double x) { return std::sqrt(x); }
    static double pow(double x, double y) { return std::pow(x, y); }
    static double exp(double x) { return std::exp(x); }
    static double log(double x) { return std::log(x); }
    static double sin(double x) { return std::sin(x); }
    static double cos(double x) { return std::cos(x); }
    static double tan(double x) { return std::tan(x); }
    static double asin(double x) { return std::asin(x); }
    static double acos(double x) { return std::acos(x); }
    static double atan(double x) { return std::atan(x); }
    static double atan2(double y, double x) { return std::atan2(y, x); }
    static double random() { return Random::next(); }

    static double max(Arguments numbers)
    {
        double result = -std::numeric_limits<double>::infinity();
        for (const Value& number : numbers)
            result = std::isnan(number.number()) || std::isnan(result) ? NAN : std::max(result, number.number());
        return result;
    }
    static double min(Arguments numbers)
    {
        double result = std::numeric_limits<double>::infinity();
        for (const Value& number : numbers)
            result = std::isnan(number.number()) || std::isnan(result) ? NAN : std::min(result, number.number());
        return result;
    }
};

REFLECT(Math, Object, PI, E, SQRT2, abs, ceil, floor, round, sqrt, pow, exp, log, sin, cos, tan, asin, acos, atan,
    atan2, random, max, min);
