// Real files, and a disk that can be full or damaged.

#pragma once

#include "device/local_files.h"

#include <atomic>

class HandFiles final : public LocalFiles {
public:
    HandFiles(std::string package, std::string storage); // `storage`: if empty, a folder that the destructor removes.
    ~HandFiles() override;

    static constexpr int unlimited = -1;
    mutable std::atomic<int> writesLeft = unlimited; // The number of writes until the disk is full.

    std::string unreadable; // Files whose path ends so can't be read, but for the work in the background,
    mutable int failuresLeft = 0; // so many times.
    std::optional<std::string> read(const std::string& path) const override;

private:
    void save(const std::string& path, std::string_view bytes) const override;

    bool m_isTemporary;
};
