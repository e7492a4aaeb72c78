/*
 * Keeps a player's values and the list of changes for the client in step, since change() writes to
 * both. It also takes the whole state back after remember(), and checks the numbers of requests.
 */
#include "server/player.h"

#include "object/class.h"
#include "object/serial.h"
#include "wire/sequence.h"

#include <algorithm>

namespace {

// A place where entries of a partial change lie.
struct Part {
    std::string_view name;
    std::vector<const char*> path;
};

const Part parts[] = {
    { "修改背包", { "背包", "详情" } },
    { "修改仓库", { "仓库", "详情" } },
    { "修改佣兵", { "佣兵" } },
    { "修改商品", { "商城", "商店", "商品" } },
    { "修改任务", { "任务" } },
    { "修改角色碎片", { "角色碎片" } },
    { "修改副本", { "副本" } },
    { "修改成就", { "成就" } },
};

// Puts an empty record where there is no map yet, so that the paths above can be walked for a new
// player.
Ref<Map> mapAt(Map& map, const char* name)
{
    if (!map.get(name).as<Map>())
        map.set(name, record());
    return map.get(name).as<Map>();
}

} // namespace

void Player::change(const Text& name, const Value& value)
{
    // A name that comes again starts a new record instead of overwriting the first: A, B, A become
    // {A, B} and {A}.
    if (changes.empty() || changes.back()->has(name))
        changes.push_back(record());
    changes.back()->set(name, value);

    const auto part = std::ranges::find(parts, name.view(), &Part::name);
    if (part == std::end(parts))
        return values->set(name, value);
    // The holder stays one level above the entries: for "修改背包" it is "背包", where "页数" belongs.
    Ref<Map> holder, entries = values;
    for (const char* step : part->path) {
        holder = entries;
        entries = mapAt(*entries, step);
    }
    for (const auto& [key, entry] : *value.to<Ref<Map>>()) {
        const Value old = entries->get(key);
        if (key == "页数")
            holder->set(key, entry);
        else if (entry == "删除")
            entries->remove(key);
        else if (name == "修改佣兵" && old.as<Map>()) // A hero's record holds only what is new of it.
            for (const auto& [detail, content] : *entry.to<Ref<Map>>())
                old.set(detail, content);
        else if (name == "修改任务" && old.isNumber() && entry.isNumber())
            entries->set(key, old.number() + entry.number());
        else
            entries->set(key, entry);
    }
}

Value Player::remember() const { return deepCopy(list({ values, notes, mails })); }

void Player::restore(const Value& before)
{
    // Takes over the remembered maps without a copy, so later changes write into them.
    values = before[0].to<Ref<Map>>();
    notes = before[1].to<Ref<Map>>();
    mails = before[2].to<Ref<Map>>();
    changes.clear();
    newMails->clear();
}

bool Player::accepts(int sequenceNumber)
{
    // Reports that nobody waits for may have been lost with a connection, and their numbers with them.
    constexpr int mostLost = 100;
    // Tries the next 101 numbers. The last number moves on only when one matches, so a refused
    // request leaves the count as it was.
    int number = lastNumber;
    for (int lost = 0; lost <= mostLost; ++lost) {
        number = nextSequenceNumber(number);
        if (number == sequenceNumber) {
            lastNumber = number;
            return true;
        }
    }
    return false;
}
