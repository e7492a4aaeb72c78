// A record in a file of the storage directory. While that file is there but can't be read, it stays as it is: changes
// go into a second file beside it. As soon as the first can be read again, it takes them in.

#pragma once

#include "object/map.h"

#include <vector>

class StoredRecord {
public:
    explicit StoredRecord(const std::string& file) : m_file(file), m_unread{ file, changesOf(file) } { }

    Value get(const Text& key) { return entries().get(key); } // Undefined when there is none, or none can be read now.
    void set(const Text& key, const Value& value); // Undefined removes the entry. Nothing is written yet.
    void clear();
    void write(); // Throws a FileError.
    bool isUnread(); // Whether there may be entries that can't be read now.

private:
    static std::string changesOf(const std::string& file) { return file + ".changes"; }

    Map& entries();
    void put(const Text& key, const Value& value);

    std::string m_file;
    std::vector<std::string> m_unread; // The files that are still to be read, the last one first.
    Ref<Map> m_entries = record(); // Until all files are read, an undefined value says that its entry was removed.
};
