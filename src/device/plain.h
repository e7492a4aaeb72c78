// What goes from one thread to another: texts, bytes, numbers, and lists and records of them. A Value may not, since it
// is counted without locks.

#pragma once

#include <map>
#include <string>
#include <vector>

struct Plain {
    enum class Kind { Null, False, True, Number, Text, Bytes, Json, List, Record }; // Json: a text, read on arrival.

    Plain() = default;
    Plain(bool boolean) : kind(boolean ? Kind::True : Kind::False) { }
    Plain(double number) : kind(Kind::Number), number(number) { }
    Plain(const char* text) : kind(Kind::Text), text(text) { }
    Plain(std::string text, Kind kind = Kind::Text) : kind(kind), text(std::move(text)) { }
    Plain(std::vector<Plain> items) : kind(Kind::List), items(std::move(items)) { }

    const Plain& operator[](const std::string& key) const // Null without such an entry.
    {
        static const Plain& none = *new Plain; // Never destroyed: threads may outlive the game.
        const auto entry = entries.find(key);
        return entry == entries.end() ? none : entry->second;
    }
    bool isText() const { return kind == Kind::Text; }
    bool isBytes() const { return kind == Kind::Bytes; }

    Kind kind = Kind::Null;
    double number = 0;
    std::string text; // Also the bytes.
    std::vector<Plain> items;
    std::map<std::string, Plain> entries;
};
