#include "wire/text_record.h"

#include "object/class.h"
#include "object/numbers.h"
#include "object/stack.h"

#include <cmath>

namespace {

// Reads one value after another.
class Reader {
public:
    Reader(const Text& text, bool isEscaped, TrueIf truth)
        : m_tokens(text.characters()->split("&")->items),
          m_isEscaped(isEscaped),
          m_truth(truth)
    {
    }

    std::size_t left() const { return m_tokens.size() - m_next; }
    Value read()
    {
        checkStack();
        const Text type = token().text();
        if (type == "int")
            return token().integer();
        if (type == "double")
            return token().number();
        if (type == "utf")
            return m_isEscaped ? token().text().replaced("＆", "&").replaced("$", "&") : token().text();
        if (type == "bool")
            return m_truth == TrueIf::One ? token() == "1" : token() != "0";
        if (type == "null")
            return nullptr;
        if (type == "bytes")
            return read().toText();
        if (type == "array") {
            const Ref<List> items = list();
            for (int count = read().integer(); goesOn(count); --count)
                items->add(read());
            return items;
        }
        if (type == "dict") {
            const Ref<Map> entries = dictionary();
            for (int count = read().integer(); goesOn(count); --count) {
                const Value key = read();
                entries->set(key, read());
            }
            return entries;
        }
        return {};
    }

private:
    Value token() { return left() > 0 ? m_tokens[m_next++] : Value(); }
    bool goesOn(int count) { return count > 0 && (left() > 0 || m_mostMissing-- > 0); }

    const std::vector<Value> m_tokens;
    const bool m_isEscaped;
    const TrueIf m_truth;
    std::size_t m_next = 0;
    int m_mostMissing = 1000; // A damaged count must not take the memory.
};

struct Writer {
    void put(std::string_view kind, const Text& content)
    {
        if (!text.empty())
            text += '&';
        text.append(kind).append("&").append(content.view());
    }
    void put(const Value& value)
    {
        checkStack();
        if (value.isNumber()) {
            const bool isWhole = value.number() == value.integer();
            put(isWhole ? "int" : "double", value.toText());
        } else if (value.isBoolean()) {
            put("bool", value ? "1" : "0");
        } else if (value.isText()) {
            put("utf", value.text().replaced("\n", "\\n").replaced("&", "$"));
        } else if (const auto* items = value.as<List>()) {
            put("array", "int&" + Value(items->length()).toText());
            for (const Value& item : items->items)
                put(item);
        } else if (const auto* type = value.as<Class>()) {
            put("utf", type->name);
        } else if (value.isObject()) {
            const Ref<List> keys = value.object()->keys();
            put("dict", "int&" + Value(keys->length()).toText());
            for (const Value& key : keys->items) {
                put(hasTextKeys ? Value(key.toText()) : key);
                put(value[key]);
            }
        } else {
            text += text.empty() ? "null" : "&null";
        }
    }

    bool hasTextKeys;
    std::string text = "";
};

} // namespace

Value readTextRecord(const Text& text, bool isEscaped, TrueIf truth)
{
    if (text.isEmpty())
        return nullptr;
    Reader reader(text, isEscaped, truth);
    return reader.left() < 2 ? nullptr : reader.read();
}

Text writeTextRecord(const Value& value, bool hasTextKeys)
{
    Writer writer{ hasTextKeys };
    writer.put(value);
    return writer.text;
}
