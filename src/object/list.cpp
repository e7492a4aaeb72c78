#include "object/class.h"
#include "object/finally.h"
#include "object/numbers.h"
#include "object/stack.h"

#include <cmath>

REFLECT_AS(List, "Array", Object, length, push, pop, shift, unshift, splice, slice, concat, reverse, sort, sortOn,
    indexOf, lastIndexOf, join, forEach, filter, map, some, every);

namespace {

constexpr int descending = 2;
constexpr int numeric = 16;

int indexIn(const Key& key) // -1 for a name that is no index.
{
    const double number = key.text().isEmpty() ? NAN : stringToNumber(key.text());
    return number >= 0 && number < 0x1p31 && number == std::trunc(number) ? static_cast<int>(number) : -1;
}

bool isBefore(const Value& a, const Value& b, int flags)
{
    const double order = flags & numeric ? a.number() - b.number() : compareTexts(a.toText(), b.toText());
    return flags & descending ? order > 0 : order < 0;
}

} // namespace

Ref<List> list(std::initializer_list<Value> items)
{
    const Ref<List> list = make<List>(Arguments());
    list->items = items;
    return list;
}

void List::construct(Arguments given)
{
    if (given.size() == 1 && given[0].isNumber())
        length(given[0].integer());
    else
        items.assign(given.begin(), given.end());
}

void List::length(int length)
{
    if (length < 0 || length > longest)
        throw Error("a list can't have " + std::to_string(length) + " items");
    items.resize(length);
}

const Value& List::at(int index) const { return index >= 0 && index < length() ? items[index] : undefined; }

void List::put(int index, const Value& value)
{
    if (index < 0 || index >= longest)
        throw Error("a list has no place " + std::to_string(index));
    const Value kept = value; // The value may be an item of this very list.
    if (index >= length())
        items.resize(index + 1);
    items[index] = kept;
}

int List::push(Arguments values)
{
    const std::vector<Value> kept(values.begin(), values.end());
    items.insert(items.end(), kept.begin(), kept.end());
    return length();
}

Value List::pop()
{
    if (items.empty())
        return {};
    const Value last = std::move(items.back());
    items.pop_back();
    return last;
}

Value List::shift()
{
    if (items.empty())
        return {};
    const Value first = std::move(items.front());
    items.erase(items.begin());
    return first;
}

int List::unshift(Arguments values)
{
    const std::vector<Value> kept(values.begin(), values.end());
    items.insert(items.begin(), kept.begin(), kept.end());
    return length();
}

Ref<List> List::splice(Arguments given)
{
    const int count = length();
    int from = given[0].integer();
    from = std::clamp(from < 0 ? from + count : from, 0, count);
    const int gone = given.size() < 2 ? count - from : std::clamp(given[1].integer(), 0, count - from);
    const Ref<List> removed = list();
    removed->items.assign(items.begin() + from, items.begin() + from + gone);
    const Arguments added = given.from(2);
    const std::vector<Value> kept(added.begin(), added.end());
    items.erase(items.begin() + from, items.begin() + from + gone);
    items.insert(items.begin() + from, kept.begin(), kept.end());
    return removed;
}

Ref<List> List::slice(int from, int to) const
{
    const int count = length();
    from = std::clamp(from < 0 ? from + count : from, 0, count);
    to = std::clamp(to < 0 ? to + count : to, from, std::max(count, from));
    const Ref<List> part = list();
    part->items.assign(items.begin() + from, items.begin() + to);
    return part;
}

Ref<List> List::concat(Arguments others) const
{
    const Ref<List> all = slice();
    for (const Value& other : others)
        if (const auto* more = other.as<List>())
            all->items.insert(all->items.end(), more->items.begin(), more->items.end());
        else
            all->add(other);
    return all;
}

Ref<List> List::reverse()
{
    std::reverse(items.begin(), items.end());
    return this;
}

Ref<List> List::sort(const Value& order)
{
    std::vector<Value> sorted = items; // The function may look at the list.
    if (const Function function = order.function())
        sortStably(sorted, [&](const Value& a, const Value& b) { return function(a, b).number() < 0; });
    else
        sortStably(sorted, [&](const Value& a, const Value& b) { return isBefore(a, b, order.integer()); });
    items = std::move(sorted);
    return this;
}

Ref<List> List::sortOn(const Text& name, int flags)
{
    std::vector<Value> sorted = items;
    sortStably(sorted, [&](const Value& a, const Value& b) { return isBefore(a.get(name), b.get(name), flags); });
    items = std::move(sorted);
    return this;
}

int List::indexOf(const Value& value, int from) const
{
    for (int index = std::max(0, from < 0 ? from + length() : from); index < length(); ++index)
        if (items[index] == value)
            return index;
    return -1;
}

int List::lastIndexOf(const Value& value, int from) const
{
    for (int index = std::min(from < 0 ? from + length() : from, length() - 1); index >= 0; --index)
        if (items[index] == value)
            return index;
    return -1;
}

Text List::join(const Text& separator) const
{
    static std::vector<const List*> open; // A list may hold itself, where it then has no text.
    if (std::ranges::find(open, this) != open.end())
        return "";
    checkStack();
    open.push_back(this);
    const Finally leave([] { open.pop_back(); });
    std::string text;
    for (int index = 0; index < length(); ++index) {
        if (index > 0)
            text += separator.view();
        text += items[index].text().view();
    }
    return text;
}

void List::forEach(const Function& function)
{
    for (int index = 0; index < length(); ++index)
        function(items[index], index, this);
}

Ref<List> List::filter(const Function& function)
{
    const Ref<List> kept = list();
    for (int index = 0; index < length(); ++index)
        if (const Value item = items[index]; function(item, index, this))
            kept->add(item);
    return kept;
}

Ref<List> List::map(const Function& function)
{
    const Ref<List> results = list();
    for (int index = 0; index < length(); ++index)
        results->add(function(items[index], index, this));
    return results;
}

bool List::some(const Function& function)
{
    for (int index = 0; index < length(); ++index)
        if (function(items[index], index, this))
            return true;
    return false;
}

bool List::every(const Function& function)
{
    for (int index = 0; index < length(); ++index)
        if (!function(items[index], index, this))
            return false;
    return true;
}

bool List::remove(const Value& value)
{
    const int index = indexOf(value);
    if (index < 0)
        return false;
    items.erase(items.begin() + index);
    return true;
}

bool List::hasOther(const Key& key) const { return indexIn(key) >= 0 && indexIn(key) < length(); }
Value List::getOther(const Key& key) const { return at(indexIn(key)); }

void List::setOther(const Key& key, const Value& value)
{
    const int index = indexIn(key);
    if (index < 0)
        throw Error("a list has no place " + key.string());
    put(index, value);
}

Value List::callOther(const Key& key, Arguments arguments)
{
    const Function function = getOther(key).function();
    return function ? function.call(arguments) : Object::callOther(key, arguments);
}

Ref<List> List::keys() const
{
    const Ref<List> indexes = list();
    for (int index = 0; index < length(); ++index)
        indexes->add(index);
    return indexes;
}

Text List::toText() const { return join(); }
