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

    // So many reads of files whose path ends so fail. Reads in the background don't.
    std::string unreadable;
    mutable int failuresLeft = 0;
    std::optional<std::string> read(const std::string& path) const override;

private:
    void save(const std::string& path, std::string_view bytes) const override;

    bool m_isTemporary;
};
