#include "Games/Fuben/Map/map_data.h"

#include "object/class.h"
#include "shell/warn.h"

#include <set>

static Value at(const Value& map, const char* layer, const Square& square)
{
    const auto* rows = map[layer].as<List>();
    const auto* row = rows ? rows->at(square.row).as<List>() : nullptr;
    const Value id = row ? row->at(square.column) : Value();
    return id.isAbsent() ? Value(nullptr) : id;
}

Value MapData::groundAt(const Value& map, const Square& square) { return at(map, "地面", square); }
Value MapData::thingAt(const Value& map, const Square& square) { return at(map, "物品", square); }
Value MapData::componentAt(const Value& map, const Square& square) { return map["组件"][square.key()]; }

bool MapData::hasComponent(const Value& map, const Square& square, const char* kind)
{
    return componentAt(map, square)["Name"] == Value(kind);
}

Value MapData::resource(const Value& map, const char* layer, const Value& id)
{
    const auto* own = map[Text(layer) + "资源"][id].as<Map>();
    if (!own)
        return nullptr;
    const Ref<Map> merged = record();
    for (const auto& [key, value] : *own)
        merged->set(key, value);
    if (const auto* defaults = map[Text(layer) + "属性"].as<Map>())
        for (const auto& [key, value] : *defaults)
            if (!merged->has(key))
                merged->set(key, value);
    return merged;
}

bool MapData::isGroundOpen(const Value& map, const Square& square)
{
    const Value kind = map["地面资源"][groundAt(map, square)];
    return kind.isObject() && kind["通行"] != Value(false) && map["地面属性"]["通行"] != Value(false);
}

bool MapData::isBlocked(const Value& map, const Square& square)
{
    const Value kind = map["物品资源"][thingAt(map, square)];
    return kind.isObject() && kind["阻挡"] != Value(false);
}

Ref<List> MapData::walkGrid(const Value& map)
{
    const Ref<List> grid = list();
    const auto* rows = map["地面"].as<List>();
    const int width = rows && rows->at(0).as<List>() ? rows->at(0).as<List>()->length() : 0;
    for (int row = 0; rows && row < rows->length(); ++row) {
        const Ref<List> cells = list();
        for (int column = 0; column < width; ++column)
            cells->add(canStand(map, { row, column }) ? 1 : 0);
        grid->add(cells);
    }
    return grid;
}

// Mending

static void mendLayer(const Value& map, const char* layer)
{
    std::set<std::string> unknown;
    const Value kinds = map[Text(layer) + "资源"];
    for (const Value& row : map[layer].as<List>()->items)
        if (const auto* cells = row.as<List>())
            for (const Value& id : cells->items)
                if (!id.isAbsent() && !kinds[id].isObject())
                    unknown.insert(id.toText().string());
    for (const std::string& id : unknown)
        warn({ "the map has no", layer, id });
}

void MapData::mend(const Value& map)
{
    for (const char* table : { "地面资源", "物品资源", "地面属性", "物品属性", "组件", "组件属性", "事件" })
        if (!map[table].as<Map>()) {
            if (!map[table].isAbsent())
                warn({ "the map's", table, "is no table" });
            map.set(table, record());
        }
    for (const char* layer : { "地面", "物品" })
        if (!map[layer].as<List>()) {
            warn({ "the map lacks", layer });
            map.set(layer, list());
        }
    const Value grounds = map["地面"];
    const auto& rows = grounds.as<List>()->items;
    const auto isRow = [](const Value& row) { return row.as<List>() != nullptr; };
    const auto first = std::ranges::find_if(rows, isRow);
    for (Value& row : grounds.as<List>()->items)
        if (!isRow(row)) { // The first one tells how wide the map is.
            warn({ "the map lacks a row of its ground" });
            const Ref<List> empty = list();
            empty->length(first == rows.end() ? 0 : first->as<List>()->length());
            row = empty;
        }
    for (const char* side : { "w0", "h0" })
        if (!(map[side].number() > 0)) {
            warn({ "the map's squares have no", side });
            map.set(side, 80);
        }
    mendLayer(map, "地面");
    mendLayer(map, "物品");
    for (const char* table : { "组件", "事件" })
        for (const auto& [key, entry] : *map[table].as<Map>()) {
            const bool isKnown = table == std::string_view("事件") || map["组件属性"][entry["Name"]].isObject();
            if (entry.isObject() && Square::parse(key.text()) && isKnown)
                continue;
            warn({ "the map's", table, key, "is unknown" });
            if (!entry.isObject() || !Square::parse(key.text()))
                map[table].as<Map>()->remove(key);
        }
}
