// How models read the server's records, which hold only what they tell.

#pragma once

#include "object/class.h"

// An absent value changes nothing.
template <class T>
void take(T& field, const Value& value)
{
    if (!value.isAbsent())
        field = value.to<T>();
}

// Many fields hold one value or a list of several. An absent one holds none.
inline std::vector<Value> severalOf(const Value& field)
{
    if (const auto* list = field.as<List>())
        return list->items;
    return field.isAbsent() ? std::vector<Value>() : std::vector{ field };
}
inline bool isAmong(const Value& value, const Value& field)
{
    const auto* list = field.as<List>();
    return list ? list->indexOf(value) >= 0 : field == value;
}

// What a map or a list holds; nothing for anything else. Bodies may change it.
inline std::vector<Map::Pair> entriesOf(const Value& holder)
{
    std::vector<Map::Pair> entries;
    if (const auto* map = holder.as<Map>())
        for (const auto& [key, value] : *map)
            entries.push_back({ key, value });
    else if (const auto* list = holder.as<List>())
        for (int index = 0; index < list->length(); ++index)
            entries.push_back({ index, list->at(index) });
    return entries;
}
