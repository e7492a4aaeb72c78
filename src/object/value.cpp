#include "object/class.h"
#include "object/date.h"
#include "object/numbers.h"

#include <cmath>

namespace {

class BoundFunction final : public Object {
public:
    Value call(Arguments given) const { return function.call(given.from(1)); } // The first is a receiver.
    Value apply(const Value&, const Ref<List>& given) const
    {
        const std::vector<Value> values = given ? given->items : std::vector<Value>();
        return function.call(std::span(values));
    }
    int length() const { return function.parameters(); }
    Text toText() const override { return "function " + Text(function.name()); }

    Function function;
};

// Whether the key names an item of a list. A fraction does not: cut to a whole number, it would name another one.
bool isIndex(const Value& key) { return key.isNumber() && key.integer() == key.number(); }

} // namespace

REFLECT_AS(BoundFunction, "Function", Object, call, apply, readonly(length));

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

bool Value::isTrue() const
{
    switch (m_kind) {
    case Kind::Number:
        return m_content.number != 0 && !std::isnan(m_content.number);
    case Kind::Text:
        return !view().empty();
    default:
        return m_kind == Kind::Object;
    }
}

double Value::toNumber() const
{
    switch (m_kind) {
    case Kind::Null:
        return 0;
    case Kind::Boolean:
        return m_content.boolean;
    case Kind::Text:
        return stringToNumber(view());
    default:
        const auto* date = as<Date>();
        return date ? date->time : NAN;
    }
}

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

std::string_view Value::view() const
{
    return m_kind == Kind::Text ? static_cast<String*>(m_content.object)->view() : std::string_view();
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
        return m_content.object == other.m_content.object || view() == other.view();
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
    if (m_kind < Kind::Text)
        return {};
    if (const auto* list = as<List>(); list && isIndex(key))
        return list->at(key.integer());
    if (const auto* map = as<Map>())
        return map->get(key);
    return Slot(key.toText()).get(*m_content.object);
}

bool Value::has(const Value& key) const
{
    if (const auto* map = as<Map>())
        return map->has(key);
    return m_kind >= Kind::Text && Slot(key.toText()).has(*m_content.object);
}

void Value::set(const Value& key, const Value& value) const
{
    if (isAbsent())
        throwNull();
    if (auto* map = as<Map>())
        map->set(key, value);
    else if (auto* list = as<List>(); list && isIndex(key))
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
    return type()->callOther(key, std::span<const Value>(withSelf));
}

// Nearly every source reads maps and lists. With these it needs no more than their headers, in an optimised build, too.
template Map* Value::as<Map>() const;
template List* Value::as<List>() const;
