// The classes of values that are no objects, as scripts know them. What is called on such a value stands here as a
// static method, with the value first.

#include "object/class.h"
#include "object/numbers.h"

#include <cmath>

namespace {

struct Number : Object {
    static constexpr double MAX_VALUE = 0x1.fffffffffffffp1023;
    static constexpr double MIN_VALUE = 0x1p-1074;

    static Text toString(double value, int radix = 10) { return numberToString(value, radix); }
    static Text toFixed(double value, int digits = 0)
    {
        if (!(std::abs(value) < 1e21))
            return numberToString(value);
        char buffer[64];
        return std::string(buffer, std::snprintf(buffer, sizeof buffer, "%.*f", std::clamp(digits, 0, 20), value));
    }
    static Text toPrecision(double value, int digits = 21)
    {
        if (!std::isfinite(value))
            return numberToString(value);
        char buffer[64];
        const int count = std::clamp(digits, 1, 21);
        const int size = std::snprintf(buffer, sizeof buffer, "%#.*g", count, value);
        std::string text(buffer, size);
        return text.ends_with('.') ? text.substr(0, text.size() - 1) : text;
    }
};

struct WholeNumber final : Number {
    static constexpr double MAX_VALUE = 0x7fffffff;
    static constexpr double MIN_VALUE = -0x80000000p0;
};

struct PositiveNumber final : Number {
    static constexpr double MAX_VALUE = 0xffffffff;
    static constexpr double MIN_VALUE = 0;
};

struct Boolean final : Object {
    static Text toString(const Value& value) { return value.toText(); }
};

} // namespace

REFLECT(Number, Object, MAX_VALUE, MIN_VALUE, toString, toFixed, toPrecision);
REFLECT_AS(WholeNumber, "int", Number, MAX_VALUE, MIN_VALUE);
REFLECT_AS(PositiveNumber, "uint", Number, MAX_VALUE, MIN_VALUE);
REFLECT(Boolean, Object, toString);

Class* Value::type() const
{
    switch (m_kind) {
    case Kind::Boolean:
        return &classOf<Boolean>();
    case Kind::Number:
        return integer() == number() ? &classOf<WholeNumber>() : &classOf<Number>();
    case Kind::Text:
        return &classOf<String>();
    case Kind::Object:
        if (const auto* map = as<Map>(); map && !map->isDictionary())
            return &classOf<Object>();
        return &m_content.object->objectClass();
    default:
        return nullptr;
    }
}

bool Value::isA(const Class& type) const { return !isAbsent() && this->type()->isA(type); }

Value Class::convert(const Value& value) const
{
    if (this == &classOf<WholeNumber>())
        return value.integer();
    if (this == &classOf<PositiveNumber>())
        return toUint32(value.number());
    if (this == &classOf<Number>())
        return value.number();
    if (this == &classOf<Boolean>())
        return static_cast<bool>(value);
    if (this == &classOf<String>())
        return value.toText();
    if (!value.isAbsent() && !value.isA(*this))
        throw Error(value.toText().string() + " is not a " + std::string(name));
    return value;
}
