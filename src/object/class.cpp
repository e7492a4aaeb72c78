#include "object/class_names.h"

#include <algorithm>

namespace {

struct Hash : std::hash<std::string_view> {
    using is_transparent = void;
};

// Functions, because other source files fill these before main.
std::vector<Class*>& classes()
{
    static std::vector<Class*> classes;
    return classes;
}

std::unordered_map<std::string_view, Class*>& classesByName()
{
    static std::unordered_map<std::string_view, Class*> classes;
    return classes;
}

void enlist(Class* type)
{
    if (!classesByName().emplace(type->name, type).second)
        throw std::logic_error("two classes are called " + std::string(type->name));
    const auto byName = [](const Class* a, const Class* b) { return a->name < b->name; };
    classes().insert(std::lower_bound(classes().begin(), classes().end(), type, byName), type);
}

} // namespace

template <>
Class& classOf<Class>()
{
    static ClassRecord record("Class");
    return record.type;
}
template <>
Class& classOf<Object>()
{
    static constexpr Member members[] = {
        { .name = "toString", .call = [](const Member&, Object* self, Arguments) -> Value { return self->toText(); } },
        { .name = "hasOwnProperty",
            .call = [](const Member&, Object* self, Arguments given) -> Value { return Value(self).has(given[0]); },
            .parameters = 1 }
    };
    static ClassRecord record("Object", members, [](Arguments) -> Ref<Object> { return ::record(); });
    return record.type;
}

void throwNull() { throw Error("a member of null was used"); }

Key::Key(std::string_view text)
{
    static std::unordered_map<std::string, Text, Hash, std::equal_to<>> all;
    const auto known = all.find(text);
    m_text = known != all.end() ? &known->second : &all.emplace(text, text).first->second;
}

Key::Key(const Text& text)
{
    const String* characters = text.characters().get();
    if (characters && !characters->m_key)
        characters->m_key = Key(text.view()).m_text;
    m_text = characters ? characters->m_key : &none;
}

Object::~Object()
{
    if (m_class)
        --m_class->live;
}

void Object::enter(Class& type)
{
    m_class = &type;
    ++type.live;
}

bool Object::hasOther(const Key&) const { return false; }

// The static methods of its class serve an object, too.
Value Object::getOther(const Key& key) const
{
    const Member* member = m_class->findStatic(key);
    return member && member->call ? Value(Function(const_cast<Object*>(this), *member)) : Value();
}

void Object::setOther(const Key& key, const Value&)
{
    throw Error(std::string(m_class->name) + " has no member " + key.string());
}

Value Object::callOther(const Key& key, Arguments arguments)
{
    if (const Member* member = m_class->findStatic(key); member && member->call)
        return member->call(*member, nullptr, arguments);
    throw Error(std::string(m_class->name) + " has no method " + key.string());
}

Ref<List> Object::keys() const { return list(); }
Text Object::toText() const { return "[object " + Text(m_class->name) + "]"; }

Class::Class(std::string_view name, std::span<const Member> members, Create create)
    : name(name),
      members(members),
      m_create(create)
{
    m_class = this;
    enlist();
}

Class::Class(std::string_view name, Class& base, std::span<const Member> members, Create create)
    : name(name),
      base(&base),
      members(members),
      m_create(create)
{
    m_class = &classOf<Class>();
    enlist();
}

void Class::enlist() { ::enlist(this); }

std::span<Class* const> Class::all() { return classes(); }

void forgetClasses(std::span<Class* const> forgotten)
{
    for (Class* const type : forgotten) {
        std::erase(classes(), type);
        classesByName().erase(type->name);
    }
}

void recallClasses(std::span<Class* const> recalled)
{
    for (Class* const type : recalled)
        enlist(type);
}

Class* Class::named(std::string_view name)
{
    const auto found = classesByName().find(name.substr(name.find_last_of(".:") + 1));
    return found != classesByName().end() ? found->second : nullptr;
}

const Class::Table& Class::table(bool isStatic) const
{
    Table& table = m_tables[isStatic];
    if (!m_isFilled[isStatic]) {
        m_isFilled[isStatic] = true;
        if (base)
            table = base->table(isStatic);
        for (const Member& member : members)
            if (!member.name.empty() && member.isStatic == isStatic)
                table[Key(member.name).id()] = &member;
    }
    return table;
}

const Member* Class::find(const Key& key) const
{
    const auto found = table(false).find(key.id());
    return found != table(false).end() ? found->second : nullptr;
}

const Member* Class::findStatic(const Key& key) const
{
    const auto found = table(true).find(key.id());
    return found != table(true).end() ? found->second : nullptr;
}

Ref<Object> Class::create(Arguments arguments) const
{
    if (!m_create)
        throw Error(std::string(name) + " can't be created by name");
    return m_create(arguments);
}

bool Class::hasOther(const Key& key) const { return findStatic(key); }

Value Class::getOther(const Key& key) const
{
    const Member* member = findStatic(key);
    if (!member)
        return {};
    return member->get ? member->get(nullptr) : Value(Function(const_cast<Class*>(this), *member));
}

void Class::setOther(const Key& key, const Value& value)
{
    const Member* member = findStatic(key);
    if (!member || !member->set)
        throw Error(std::string(name) + "." + key.string() + " can't be written");
    member->set(nullptr, value);
}

Value Class::callOther(const Key& key, Arguments arguments)
{
    const Member* member = findStatic(key);
    if (!member)
        throw Error(std::string(name) + " has no static method " + key.string());
    return member->call ? member->call(*member, nullptr, arguments) : member->get(nullptr).function().call(arguments);
}

Text Class::toText() const { return "[class " + Text(name) + "]"; }

Value Slot::get(Object& object)
{
    const Member* member = find(object);
    if (!member)
        return object.getOther(m_key);
    return member->get ? member->get(&object) : member->call ? Value(Function(&object, *member)) : Value();
}

void Slot::set(Object& object, const Value& value)
{
    const Member* member = find(object);
    if (!member)
        return object.setOther(m_key, value);
    if (!member->set)
        throw Error(std::string(object.objectClass().name) + "." + m_key.string() + " can't be written");
    member->set(&object, value);
}

Value Slot::call(Object& object, Arguments arguments)
{
    const Member* member = find(object);
    if (!member)
        return object.callOther(m_key, arguments);
    const Ref<Object> kept(&object);
    if (member->call)
        return member->call(*member, &object, arguments);
    if (const Function function = member->get(&object).function())
        return function.call(arguments);
    throw Error(std::string(object.objectClass().name) + "." + m_key.string() + " is not a function");
}
