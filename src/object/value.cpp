#include "object/class.h"
#include "object/date.h"
#include "object/numbers.h"

#include <cmath>

namespace {

struct BoundFunction final : Object {
    Text toText() const override { return "function " + Text(function.name()); }

    Function function;
};

// Numbers and Booleans have no members of their own: what is called on them stands here, with the value first.
struct Number final : Object {
    static constexpr double MAX_VALUE = 0x1.fffffffffffffp1023;
    static constexpr double MIN_VALUE = 0x1p-1074;

    static Text toString(const Value& value, int radix = 10)
    {
        return value.isNumber() ? Text(numberToString(value.number(), radix)) : value.toText();
    }
    static Text toFixed(double value, int digits = 0)
    {
        char buffer[400];
        return std::string(buffer, std::snprintf(buffer, sizeof buffer, "%.*f", std::clamp(digits, 0, 20), value));
    }
};

} // namespace

REFLECT(BoundFunction, Object);
REFLECT(Number, Object, MAX_VALUE, MIN_VALUE, toString, toFixed);

const Text Key::none;

Value Key::toValue() const { return *m_text; }
Key Key::fromValue(const Value& value) { return value.isAbsent() ? Key() : Key(value.toText()); }

Value::Value(const Function& function) : m_kind(Kind::Null)
{
    if (!function)
        return;
    const Ref<BoundFunction> bound = make<BoundFunction>();
    bound->function = function;
    *this = bound;
}

Value::operator bool() const
{
    if (m_kind == Kind::Number)
        return m_content.number != 0 && !std::isnan(m_content.number);
    if (m_kind == Kind::Text)
        return !text().isEmpty();
    return m_kind == Kind::Object || (m_kind == Kind::Boolean && m_content.boolean);
}

double Value::number() const
{
    switch (m_kind) {
    case Kind::Undefined:
        return NAN;
    case Kind::Null:
        return 0;
    case Kind::Boolean:
        return m_content.boolean;
    case Kind::Number:
        return m_content.number;
    case Kind::Text:
        return stringToNumber(text());
    case Kind::Object:
        break;
    }
    const auto* date = as<Date>();
    return date ? date->time : NAN;
}

std::int32_t Value::integer() const { return toInt32(number()); }

Text Value::text() const { return isAbsent() ? ::Text() : toText(); }

Text Value::toText() const
{
    switch (m_kind) {
    case Kind::Undefined:
        return "undefined";
    case Kind::Null:
        return "null";
    case Kind::Boolean:
        return m_content.boolean ? "true" : "false";
    case Kind::Number:
        return numberToString(m_content.number);
    case Kind::Text:
        return ::Text(Ref(static_cast<String*>(m_content.object)));
    case Kind::Object:
        break;
    }
    return m_content.object->toText();
}

Function Value::function() const
{
    const auto* bound = as<BoundFunction>();
    return bound ? bound->function : Function();
}

bool Value::operator==(const Value& other) const
{
    if (m_kind != other.m_kind)
        return false;
    switch (m_kind) {
    case Kind::Boolean:
        return m_content.boolean == other.m_content.boolean;
    case Kind::Number:
        return m_content.number == other.m_content.number;
    case Kind::Text:
        return toText() == other.toText();
    case Kind::Object:
        return m_content.object == other.m_content.object || (as<BoundFunction>() && function() == other.function());
    default:
        return true;
    }
}

bool Value::looselyEquals(const Value& other) const
{
    if (m_kind == other.m_kind)
        return *this == other;
    if (isAbsent() || other.isAbsent())
        return isAbsent() && other.isAbsent();
    if (isObject())
        return Value(toText()).looselyEquals(other);
    if (other.isObject())
        return looselyEquals(Value(other.toText()));
    return number() == other.number();
}

Value Value::get(std::string_view key) const
{
    if (const auto* map = as<Map>())
        return map->get(key);
    return (*this)[Value(::Text(key))];
}

Value Value::operator[](const Value& key) const
{
    if (isAbsent())
        return {};
    if (m_kind == Kind::Object) {
        if (const auto* map = dynamic_cast<const Map*>(m_content.object))
            return map->get(key);
        if (const auto* list = dynamic_cast<const List*>(m_content.object); list && key.isNumber())
            return list->at(key.integer());
    }
    const Key name = key.toText();
    if (m_kind >= Kind::Text)
        return Slot(name).get(*m_content.object);
    return {};
}

bool Value::has(const Value& key) const { return m_kind >= Kind::Text && Slot(key.toText()).has(*m_content.object); }

void Value::set(const Value& key, const Value& value) const
{
    if (isAbsent())
        throwNull();
    if (auto* map = as<Map>())
        map->set(key, value);
    else if (auto* list = as<List>(); list && key.isNumber())
        list->put(key.integer(), value);
    else if (isObject())
        Slot(key.toText()).set(*m_content.object, value);
    else
        throw Error(key.toText().string() + " can't be written on " + toText().string());
}

Value Value::call(const Key& key, Arguments arguments) const
{
    if (isAbsent())
        throw Error(key.string() + " was called on " + toText().string());
    if (m_kind >= Kind::Text)
        return Slot(key).call(*m_content.object, arguments);
    std::vector<Value> withSelf{ *this };
    withSelf.insert(withSelf.end(), arguments.begin(), arguments.end());
    return classOf<Number>().callOther(key, std::span<const Value>(withSelf));
}
