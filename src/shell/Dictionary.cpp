#include "shell/Dictionary.h"

// Scripts know the Map that everybody uses as "Dictionary".
REFLECT_AS(Dictionary, "MyDictionary", Object, indexOf, set, get, remove, clear, readonly(keys), readonly(values));

int Dictionary::indexOf(const Value& key) const
{
    const int same = m_keys->indexOf(key);
    if (same >= 0)
        return same;
    return m_keys->indexOf(key.isText() ? Value(key.number()) : key.isNumber() ? Value(key.toText()) : key);
}

void Dictionary::set(const Value& key, const Value& value)
{
    const int index = indexOf(key);
    if (index >= 0) {
        m_values->put(index, value);
    } else {
        m_keys->add(key);
        m_values->add(value);
    }
}

Value Dictionary::get(const Value& key) const
{
    const int index = indexOf(key);
    return index >= 0 ? m_values->at(index) : Value(nullptr);
}

bool Dictionary::remove(const Value& key)
{
    const int index = indexOf(key);
    if (index < 0)
        return false;
    m_keys->splice({ index, 1 });
    m_values->splice({ index, 1 });
    return true;
}

void Dictionary::clear()
{
    m_keys->items.clear();
    m_values->items.clear();
}
