#include "engine/server/workers/plain_values.h"

#include "object/bytes.h"
#include "object/json.h"

static constexpr int deepestPlain = 100;

Plain toPlain(const Value& value, int depth)
{
    if (depth > deepestPlain)
        throw Error("A value is nested too deeply for another thread");
    if (value.isBoolean())
        return static_cast<bool>(value);
    if (value.isNumber())
        return value.number();
    if (value.isText())
        return value.text().string();
    if (const auto* bytes = value.as<Bytes>())
        return Plain(bytes->data, Plain::Kind::Bytes);
    Plain plain;
    if (const auto* items = value.as<List>()) {
        plain.kind = Plain::Kind::List;
        for (const Value& item : *items)
            plain.items.push_back(toPlain(item, depth + 1));
    } else if (const auto* entries = value.as<Map>()) {
        plain.kind = Plain::Kind::Record;
        for (const auto& [key, entry] : *entries)
            plain.entries[key.toText().string()] = toPlain(entry, depth + 1);
    }
    return plain;
}

Value toValue(const Plain& plain)
{
    switch (plain.kind) {
    case Plain::Kind::Null:
        return nullptr;
    case Plain::Kind::False:
    case Plain::Kind::True:
        return plain.kind == Plain::Kind::True;
    case Plain::Kind::Number:
        return plain.number;
    case Plain::Kind::Text:
        return plain.text;
    case Plain::Kind::Bytes:
        return make<Bytes>(plain.text);
    case Plain::Kind::Json:
        return parseJson(plain.text);
    case Plain::Kind::List: {
        const Ref<List> items = list();
        for (const Plain& item : plain.items)
            items->add(toValue(item));
        return items;
    }
    case Plain::Kind::Record:
        break;
    }
    const Ref<Map> entries = record();
    for (const auto& [key, entry] : plain.entries)
        entries->set(key, toValue(entry));
    return entries;
}
