#include "engine/sprites/KeyHistory.h"

#include <algorithm>

static constexpr std::size_t most = 10; // When there would be more, the oldest half goes.
static constexpr double chainTime = 230; // Milliseconds between keys that belong together,
static constexpr double doubleTime = 300; // and from one press to the end of the next, for a double tap.

Text KeyHistory::nameOf(const Text& key, int facing)
{
    if (key == "up")
        return "上";
    if (key == "down")
        return "下";
    if (key == "left" || key == "right")
        return (key == "right") == (facing == 1) ? "前" : "后";
    return key;
}

KeyHistory::Names KeyHistory::press(const Text& key, int facing, double now)
{
    m_entries.push_back({ key, nameOf(key, facing), now });
    if (m_entries.size() > most)
        m_entries.erase(m_entries.begin(), m_entries.begin() + most / 2);
    return pressed(m_entries.back(), facing);
}

// The newest one; null without any.
template <class Name>
static auto* newest(auto& entries, const Name& matches)
{
    const auto found = std::find_if(entries.rbegin(), entries.rend(), matches);
    return found == entries.rend() ? nullptr : &*found;
}

KeyHistory::Names KeyHistory::charge(const Text& name)
{
    Entry* const held = newest(m_entries, [&](const Entry& entry) { return entry.name == name; });
    if (!held)
        return {};
    held->isCharged = true;
    return charged(*held);
}

const KeyHistory::Entry* KeyHistory::before(const Entry& key) const
{
    return &key == m_entries.data() ? nullptr : &key - 1;
}

KeyHistory::Names KeyHistory::charged(const Entry& key) const
{
    const Entry* const former = before(key);
    const Text name = key.name + "蓄";
    if (former && !former->isCharged && key.pressed - former->pressed < chainTime)
        return { former->name + ";" + name, name };
    return { name };
}

KeyHistory::Names KeyHistory::pressed(const Entry& key, int facing) const
{
    const Entry* const former = before(key);
    if (!former || !former->isHeld)
        return { key.name };
    Names names{ former->name + ";" + key.name };
    if (const Entry* first = before(*former); first && former->pressed - first->pressed < chainTime)
        names.insert(names.begin(), first->name + ";" + names[0]);
    if (const Text now = nameOf(former->key, facing); now != former->name)
        names.push_back(now + ";" + key.name);
    names.push_back(key.name);
    return names;
}

KeyHistory::Release KeyHistory::release(const Text& key, double now)
{
    Entry* const last = newest(m_entries, [&](const Entry& entry) { return entry.key == key; });
    if (!last)
        return {};
    Release release{ last->name, nullptr, {} };
    const bool wasHeld = std::exchange(last->isHeld, false);
    if (last->isCharged) {
        release.names = charged(*last);
    } else if (const Entry* former = before(*last);
               former && wasHeld && former->name == last->name && now - former->pressed < doubleTime) {
        release.twice = last->name + "双击";
    }
    release.names.push_back(last->name);
    return release;
}
