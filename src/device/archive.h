// A zip archive in memory. What is damaged throws a FileError.

#pragma once

#include <memory>
#include <string>

struct zip;

class Archive {
public:
    // Bounds for archives from outside: of its entries, and of the bytes that come out of them.
    static constexpr int mostEntries = 100'000;
    static constexpr std::size_t longest = std::size_t(1) << 30;

    explicit Archive(std::string bytes);
    Archive(const Archive&) = delete;
    Archive& operator=(const Archive&) = delete;

    int size() const { return m_size; }
    std::string name(int index) const; // UTF-8. That of a folder ends in "/"; it may be anything, also "../a".
    std::string read(int index) const;

private:
    struct Close {
        void operator()(zip*) const;
    };

    std::string m_bytes;
    std::unique_ptr<zip, Close> m_zip;
    int m_size = 0;
};
