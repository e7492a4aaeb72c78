// Real files, and a disk that can be full.

#pragma once

#include "device/local_files.h"

#include <atomic>

class HandFiles final : public LocalFiles {
public:
    HandFiles(std::string package, std::string storage); // Without a storage: a temporary folder that goes with it.
    ~HandFiles() override;

    std::atomic<bool> isFull = false;

private:
    void save(const std::string& path, std::string_view bytes) const override;

    bool m_isTemporary;
};
