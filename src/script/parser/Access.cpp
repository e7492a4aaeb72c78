#include "script/parser/Access.h"

bool Access::has(const Value& object)
{
    const auto* script = object.as<DY>();
    if (!script) { // Numbers and Booleans answer through their class.
        Object* const members = object.members() ? object.members() : object.type();
        return members && m_slot.has(*members);
    }
    return m_reserved || entry(*script) || has(script->base());
}

void Access::demand(const Value& object)
{
    if (!object.isAbsent() && !object.as<Map>() && !has(object))
        throw Error(object.toText().string() + " has no member " + m_key.string());
}

Value Access::get(const Value& object)
{
    if (const auto* map = object.as<Map>())
        return map->get(m_entryKey);
    auto* script = object.as<DY>();
    if (!script)
        return object.members() ? m_slot.get(*object.members()) : Value();
    if (m_reserved)
        return Slot(m_key).get(*script);
    const GenTree::Entry& own = entry(*script);
    if (own.method)
        return script->function(*own.method);
    return own.field >= 0 ? script->field(own.field) : get(script->base());
}

void Access::set(const Value& object, const Value& value)
{
    if (auto* map = object.as<Map>()) {
        if (!map->replace(m_entryKey, value))
            map->set(m_key.text(), value);
        return;
    }
    auto* script = object.as<DY>();
    if (!script)
        return object.isObject() ? m_slot.set(*object.object(), value) : object.set(m_key.text(), value);
    if (m_reserved)
        return Slot(m_key).set(*script, value);
    if (const int field = entry(*script).field; field >= 0)
        return script->field(field, value);
    if (!script->base())
        throw Error(script->toText().string() + " has no member " + m_key.string());
    set(script->base(), value);
}

Value Access::call(const Value& object, Value* given, int count)
{
    const Arguments arguments(given, count);
    if (auto* script = object.as<DY>()) {
        if (m_reserved)
            return Slot(m_key).call(*script, arguments);
        const GenTree::Entry& own = entry(*script);
        if (own.method)
            return script->runChecked(*own.method, given, count);
        return own.field >= 0 ? callValue(script->field(own.field), arguments, object, m_key)
                              : call(script->base(), given, count);
    }
    if (object.isAbsent())
        return {};
    Object* members = object.members();
    if (!members) // Numbers and Booleans answer through their class.
        return object.call(m_key, arguments);
    if (const auto* map = object.as<Map>())
        if (const Value entry = map->get(m_entryKey); !entry.isAbsent() || !m_slot.find(*members))
            return callValue(entry, arguments, object, m_key);
    return m_slot.call(*members, arguments);
}

Value callValue(const Value& function, Arguments arguments, const Value& receiver, const Key& name)
{
    if (function.isAbsent())
        return {};
    if (const auto* type = function.as<Class>())
        return type->convert(arguments[0]);
    const Function callable = function.function();
    if (!callable)
        throw Error(receiver.toText().string() + "不存在" + name.string() + "方法");
    return callable.call(arguments);
}
