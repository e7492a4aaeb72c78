// A list of values, shared by all who hold it. Its methods carry the names under which scripts call them.

#pragma once

#include "object/value.h"

#include <algorithm>
#include <vector>

class List final : public Object {
public:
    void construct(Arguments); // A single number is the length; anything else is items, as in scripts.

    int length() const { return static_cast<int>(items.size()); }
    void length(int); // Cuts, or fills with undefined.
    const Value& at(int index) const; // Undefined outside the list.
    void put(int index, const Value&); // Grows the list up to the index.

    int push(Arguments);
    Value pop();
    Value shift();
    int unshift(Arguments);
    Ref<List> splice(Arguments); // from, count, and what comes in their place
    Ref<List> slice(int from = 0, int to = 0x7fffffff) const;
    Ref<List> concat(Arguments) const;
    Ref<List> reverse();
    Ref<List> sort(const Value& order = {}); // A function of two items, or the numeric flag 16; as texts without.
    Ref<List> sortOn(const Text& name, int flags = 0); // 16 as numbers, 2 descending
    int indexOf(const Value&, int from = 0) const;
    int lastIndexOf(const Value&, int from = 0x7fffffff) const;
    Text join(const Text& separator = ",") const;
    void forEach(const Function&); // forEach() to every() give the function an item, its index and the list.
    Ref<List> filter(const Function&);
    Ref<List> map(const Function&);
    bool some(const Function&);
    bool every(const Function&);

    void add(Value value) { items.push_back(std::move(value)); }
    bool remove(const Value&); // The first that is equal.
    // Safe when the body changes the list; hot loops take `items`.
    class Iterator {
    public:
        Iterator(const List& list, std::size_t index) : m_list(list), m_index(index) { }
        Value operator*() const { return m_list.items[m_index]; }
        Iterator& operator++()
        {
            ++m_index;
            return *this;
        }
        bool operator!=(const Iterator&) const { return m_index < m_list.items.size(); }

    private:
        const List& m_list;
        std::size_t m_index;
    };
    Iterator begin() const { return { *this, 0 }; }
    Iterator end() const { return { *this, items.size() }; }

    bool hasOther(const Key&) const override;
    Value getOther(const Key&) const override;
    void setOther(const Key&, const Value&) override;
    Value callOther(const Key&, Arguments) override;
    Ref<List> keys() const override;
    Text toText() const override;

    std::vector<Value> items;

private:
    static constexpr int longest = 1 << 26; // A wild index from data must not take the memory.
};

Ref<List> list(std::initializer_list<Value> items = {});

// Merge sort: stable, and safe with an order that contradicts itself. `isBefore(b, a)` moves b before a.
template <class Item, class IsBefore>
void sortStably(std::vector<Item>& items, const IsBefore& isBefore)
{
    const std::vector<Item> given = items;
    std::vector<std::uint32_t> order(items.size()), merged(items.size());
    for (std::size_t index = 0; index < order.size(); ++index)
        order[index] = static_cast<std::uint32_t>(index);
    for (std::size_t width = 1; width < order.size(); width *= 2, order.swap(merged))
        for (std::size_t start = 0; start < order.size(); start += 2 * width) {
            const std::size_t middle = std::min(start + width, order.size());
            const std::size_t end = std::min(start + 2 * width, order.size());
            for (std::size_t left = start, right = middle, place = start; place < end; ++place)
                merged[place] = right < end && (left == middle || isBefore(given[order[right]], given[order[left]]))
                    ? order[right++]
                    : order[left++];
        }
    for (std::size_t index = 0; index < order.size(); ++index)
        items[index] = given[order[index]];
}
