// A small map on two lists, in the order in which the keys were first set. A text finds an entry that was stored under
// the number which it spells, and the other way round.

#pragma once

#include "object/class.h"

class Dictionary final : public Object {
public:
    int indexOf(const Value& key) const; // -1 when there is none.
    void set(const Value& key, const Value& value);
    Value get(const Value& key) const; // Null when there is none.
    bool remove(const Value& key);
    void clear();
    Ref<List> keys() const override { return m_keys; } // The lists themselves.
    Ref<List> values() const { return m_values; }

private:
    Ref<List> m_keys = list();
    Ref<List> m_values = list();
};

template <>
Class& classOf<Dictionary>();
