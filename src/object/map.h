// A map in insertion order, shared by all who hold it.

#pragma once

#include "object/value.h"

#include <vector>

class Map final : public Object {
public:
    // A record (a plain object) turns every key into a text. A dictionary keeps numbers as numbers, which the wire
    // shows, and takes objects by identity. In both, "3" and 3 are one entry.
    enum class Keys : bool { Texts, Any };

    // A key, made ready for a search.
    class Lookup {
    public:
        Lookup(std::string_view);
        Lookup(const char* text) : Lookup(std::string_view(text)) { }
        Lookup(const std::string& text) : Lookup(std::string_view(text)) { }
        Lookup(const Text&);
        Lookup(const Key& key) : Lookup(key.text()) { }
        Lookup(const Value&);
        template <class T>
        Lookup(const Ref<T>& object) : Lookup(Value(object))
        {
        }
        Lookup(std::integral auto number) : Lookup(static_cast<double>(number)) { }
        Lookup(double);

    private:
        friend Map;

        Value::Kind kind = Value::Kind::Text;
        std::uint32_t hash = 0;
        std::string_view text;
        double number = 0;
        const Object* object = nullptr;
    };

    void construct() { } // Scripts that create a map by name get a dictionary.
    void construct(Keys keys) { m_keys = keys; }

    int size() const { return m_size; }
    bool isDictionary() const { return m_keys == Keys::Any; }
    bool has(const Lookup& key) const { return find(key); }
    const Value& get(const Lookup& key) const; // Undefined where there is no entry.
    void set(const Value& key, Value value);
    bool replace(const Lookup&, Value value); // Writes only to an entry that is there.
    bool remove(const Lookup&);
    void clear();
    Value keyAt(int index) const; // The key at that place in insertion order; undefined beyond the end.

    // Entries may be removed and overwritten during a walk. One that adds entries walks over keys().
    struct Pair {
        Value key;
        Value value;
    };
    class Iterator {
    public:
        Iterator(const Map& map, std::size_t index) : m_map(map), m_index(index) { skipGaps(); }
        Pair operator*() const { return { m_map.m_entries[m_index].key, m_map.m_entries[m_index].value }; }
        Iterator& operator++()
        {
            ++m_index;
            skipGaps();
            return *this;
        }
        bool operator!=(const Iterator&) const { return m_index < m_map.m_entries.size(); }

    private:
        void skipGaps()
        {
            while (m_index < m_map.m_entries.size() && m_map.m_entries[m_index].isGone)
                ++m_index;
        }

        const Map& m_map;
        std::size_t m_index;
    };
    Iterator begin() const { return { *this, 0 }; }
    Iterator end() const { return { *this, m_entries.size() }; }

    bool hasOther(const Key& key) const override { return has(key); }
    Value getOther(const Key& key) const override;
    void setOther(const Key& key, const Value& value) override { set(key.text(), value); }
    Value callOther(const Key&, Arguments) override;
    Ref<List> keys() const override;
    Text toText() const override;

private:
    struct Entry {
        Value key;
        Value value;
        std::uint32_t hash;
        bool isGone = false;
    };

    static bool matches(const Entry&, const Lookup&);
    Entry* find(const Lookup&) const;
    void rebuild();

    std::vector<Entry> m_entries;
    std::vector<std::uint32_t> m_places; // Open addressing: index + 1 of an entry; empty while the map is small.
    int m_size = 0;
    Keys m_keys = Keys::Any;
};

using Pairs = std::initializer_list<std::pair<Value, Value>>;
Ref<Map> record(Pairs entries = {});
Ref<Map> dictionary(Pairs entries = {});
