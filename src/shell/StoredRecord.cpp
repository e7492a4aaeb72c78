#include "shell/StoredRecord.h"

#include "device/device.h"
#include "shell/Storage.h"
#include "shell/warn.h"

Map& StoredRecord::entries()
{
    try {
        while (!m_unread.empty()) {
            const Value stored = Storage::readIfThere(m_unread.back());
            m_unread.pop_back();
            const Ref<Map> newer = std::exchange(m_entries, stored.as<Map>() ? stored.to<Ref<Map>>() : record());
            for (const auto& [key, value] : *newer)
                put(key.toText(), value);
        }
    } catch (const FileError& error) {
        warn({ error.what() });
    }
    return *m_entries;
}

void StoredRecord::put(const Text& key, const Value& value)
{
    if (m_unread.empty() && value.isUndefined())
        m_entries->remove(key);
    else
        m_entries->set(key, value);
}

void StoredRecord::set(const Text& key, const Value& value)
{
    entries();
    put(key, value);
}

bool StoredRecord::isUnread()
{
    entries();
    return !m_unread.empty();
}

void StoredRecord::clear()
{
    m_unread.clear();
    m_entries = record();
}

void StoredRecord::write()
{
    const Value all(&entries());
    if (m_unread.size() > 1)
        throw FileError("Can't read " + m_unread.back() + ", and write nothing over it", false);
    Storage::write(m_unread.empty() ? m_file : changesOf(m_file), all);
    if (m_unread.empty())
        Device::current().files().remove(Storage::pathOf(changesOf(m_file)));
}
