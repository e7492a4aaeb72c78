// Real files, and a disk that can be full.

#pragma once

#include "device/local_files.h"

#include <atomic>

class HandFiles final : public LocalFiles {
public:
    HandFiles(std::string package, std::string storage); // Without a storage: a temporary folder that goes with it.
    ~HandFiles() override;

    static constexpr int unlimited = -1;
    mutable std::atomic<int> writesLeft = unlimited; // Until the disk is full.

private:
    void save(const std::string& path, std::string_view bytes) const override;

    bool m_isTemporary;
};
