// Real files, and a disk that can be full.

#pragma once

#include "device/local_files.h"

class HandFiles final : public LocalFiles {
public:
    HandFiles(std::string package, std::string storage); // Without a storage: a temporary folder that goes with it.
    ~HandFiles() override;

    void write(const std::string& path, std::string_view bytes) override;
    void writeLater(std::string path, std::string bytes, std::function<void(std::optional<FileError>)>) override;

    bool isFull = false;

private:
    bool m_isTemporary;
};
